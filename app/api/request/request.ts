import type { ApiEnvelope } from '../../../contract/envelope';
import { platform } from '../../../platform/current';
import { failureText } from '../../../platform/failure';
import type { HttpResponse } from '../../../platform/platform';
import { apiBaseUrl } from '../../config';
import { sleep } from '../../utils/async/sleep';
import { readToken } from '../../utils/login/storedLogin';
import { hasPrivacyConsent } from '../../utils/privacyConsent';
import { parsed, recordOf } from '../../utils/records/fields';
import { followServerClock } from '../../utils/time/studyDay';
import { forceRelogin } from '../login/relogin';
import { serverErrorMessage } from './serverErrors';

export interface RequestOptions {
  /** Shows the shared loading indicator, which blocks touches, while the request runs. */
  loading?: boolean;
  /** Shows no error toast. A login that has ended is always told. */
  silent?: boolean;
  /** Milliseconds. */
  timeout?: number;
}

/** Values become text; what is absent or null is left out. */
export type Parameters = Readonly<Record<string, unknown>>;

const DEFAULT_TIMEOUT_MS = 30_000;

let requestLoadingCount = 0;

const onTheirWay = new Set<Promise<unknown>>();

/** Ends at the next moment in which the app waits for no answer: whatever it reads later was asked for after this call. */
export async function whenAllAnswered(): Promise<void> {
  while (onTheirWay.size > 0) {
    await Promise.allSettled(onTheirWay);
    // Who reads a list may ask for its next page.
    await sleep(0);
  }
}

/**
 * As every call here, it rejects with the envelope (HTTP 200 with another `code`), the response (another HTTP status), the transport's
 * failure, or an error that says "privacy_consent_required".
 */
export async function apiGet<Data = unknown>(
  path: string,
  params: Parameters = {},
  options: RequestOptions = {},
): Promise<ApiEnvelope<Data>> {
  const query = Object.entries(params)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(String(value))}`)
    .join('&');
  return apiRequest(query ? `${path}?${query}` : path, { method: 'GET' }, options);
}

export function apiPost<Data = unknown>(
  path: string,
  data: Parameters = {},
  options: RequestOptions = {},
): Promise<ApiEnvelope<Data>> {
  return apiRequest(path, { method: 'POST', body: JSON.stringify(data) }, options);
}

async function apiRequest<Data>(
  path: string,
  content: { method: 'GET' | 'POST'; body?: string },
  { loading = false, silent = false, timeout = DEFAULT_TIMEOUT_MS }: RequestOptions,
): Promise<ApiEnvelope<Data>> {
  requireConsent();
  const token = readToken(platform.storage);
  const toast = (title: string) => {
    if (!silent) platform.ui.toast({ title });
  };
  if (loading) beginLoading();
  const askedAt = Date.now();
  try {
    const { result } = platform.http.request({
      url: apiBaseUrl + path,
      ...content,
      headers: { 'Content-Type': 'application/json', token },
      timeoutMs: timeout,
    });
    onTheirWay.add(result);
    const response = await result
      .catch((failure: unknown) => {
        toast(/timeout/i.test(failureText(failure)) ? '请求超时，请检查网络' : '网络请求失败');
        throw failure;
      })
      .finally(() => onTheirWay.delete(result));
    if (response.sentAt) followServerClock(response.sentAt, askedAt);
    return readAnswer<Data>(response, token, toast);
  } finally {
    if (loading) endLoading();
  }
}

function readAnswer<Data>(response: HttpResponse, token: string, toast: (title: string) => void): ApiEnvelope<Data> {
  const { statusCode } = response;
  const body = recordOf<ApiEnvelope>(response.data);
  const msg = typeof body.msg === 'string' ? body.msg : '';
  if (statusCode === 200) {
    if (body.code === 1) return body as unknown as ApiEnvelope<Data>;
    if (body.code === 401) forceRelogin(msg, token);
    else toast(serverErrorMessage(msg));
    throw body;
  }
  if (statusCode === 401) forceRelogin(msg, token);
  else if (statusCode === 403) toast(msg ? serverErrorMessage(msg) : '没有访问权限');
  else if (statusCode >= 500) toast(msg ? serverErrorMessage(msg) : '服务器繁忙，请稍后重试');
  else toast(msg || '网络错误');
  throw response;
}

/** Sends a file and gives the `data` of the answer alone. Its error toasts are always shown. */
export async function apiUpload(
  path: string,
  filePath: string,
  formData: Record<string, string> = {},
  name = 'file',
): Promise<Record<string, unknown>> {
  requireConsent();
  const token = readToken(platform.storage);
  const toast = (title: string) => platform.ui.toast({ title });
  const response = await platform.http
    .upload({
      url: apiBaseUrl + path,
      filePath,
      name,
      formData,
      headers: { token },
      timeoutMs: DEFAULT_TIMEOUT_MS,
    })
    .result.catch((failure: unknown) => {
      toast(/timeout/i.test(failureText(failure)) ? '上传超时，请检查网络' : '上传失败');
      throw failure;
    });

  const { statusCode } = response;
  if (statusCode === 401) {
    forceRelogin('', token);
    throw response;
  }
  const answer = parsed(response.data);
  const body = recordOf<ApiEnvelope>(answer);
  const msg = typeof body.msg === 'string' ? body.msg : '';
  if (Number(body.code) === 401) {
    forceRelogin(msg, token);
    throw body;
  }
  const isAnswered = statusCode >= 200 && statusCode < 300;
  if (isAnswered && body.code === 1) return recordOf(body.data);
  toast(msg || (isAnswered && answer === undefined ? '上传失败，返回数据异常' : '上传失败'));
  throw isAnswered && answer ? body : response;
}

/** Whether asking again may help: for callers that retry. */
export function isTransientRequestError(failure: unknown): boolean {
  if (typeof failure !== 'object' || failure === null) return false;
  const { statusCode, status, errMsg } = failure as Record<string, unknown>;
  if ([502, 503, 504].includes(Number(statusCode || status))) return true;
  return typeof errMsg === 'string' && /timeout|request:fail|network|offline/i.test(errMsg);
}

function requireConsent(): void {
  if (!hasPrivacyConsent()) throw new Error('privacy_consent_required');
}

function beginLoading(): void {
  if (requestLoadingCount === 0) platform.ui.showLoading({ title: '加载中', mask: true });
  requestLoadingCount += 1;
}

function endLoading(): void {
  requestLoadingCount = Math.max(0, requestLoadingCount - 1);
  if (requestLoadingCount === 0) platform.ui.hideLoading();
}
