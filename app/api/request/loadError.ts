import type { ApiEnvelope } from '../../../contract/envelope';
import { isRecord, type NameIn } from '../../utils/records/fields';
import { failureFields, type FailureFields } from './failure';

const asksForLogin = /请.*登录|登录.*过期|not.?login|unauth/is;

/** What a page says in place of what it could not load. `failure` is whatever a request or a page's own check threw. */
export function describeLoadError(failure: unknown, fallback = '加载失败，请稍后重试'): string {
  const error: FailureFields = typeof failure === 'object' && failure !== null ? { ...failure } : {};
  const data = failureFields(error.data);
  const message = failure instanceof Error ? failure.message : error.message;
  const status = Number(error.statusCode ?? error.code ?? data.code);
  const text = String(error.errMsg || message || error.msg || data.msg || '');

  if (status === 401 || Number(data.code) === 401 || asksForLogin.test(text)) return '请登录后重新加载';
  if (text.includes('privacy_consent_required')) return '请先在首页确认隐私协议，再返回重新加载';
  if (/timeout/i.test(text)) return '加载超时，请检查网络后重试';
  if (status >= 500) return '服务暂不可用，请稍后重试';
  if (/request:fail|network|offline/i.test(text)) return '网络连接失败，请检查网络后重试';
  return fallback;
}

/** The list of an answer; an answer without one is no empty list but a failure. */
export function requireListResponse(answer: unknown): unknown[];
/** The list of another name in a record of the contract. */
export function requireListResponse<Answer = never>(answer: unknown, key: NameIn<NoInfer<Answer>>): unknown[];
export function requireListResponse(answer: unknown, key = 'list'): unknown[] {
  if (isRecord<ApiEnvelope>(answer) && (answer.code === undefined || Number(answer.code) === 1)) {
    const list = isRecord(answer.data) ? answer.data[key] : undefined;
    if (Array.isArray(list)) return list;
  }
  throw new Error('invalid_list_response');
}
