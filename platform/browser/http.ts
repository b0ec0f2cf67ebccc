/*
 * Carries requests, uploads and downloads over the network as tasks, each with a result, a way to
 * abort and a hook for progress. Plain requests go by fetch, while uploads and downloads share one
 * function that yields the finished XMLHttpRequest, from which each takes its own answer. Uploads
 * read their file from the file store, and downloads register theirs there. An HTTP error status
 * resolves like any other answer; a broken connection, a timeout or an abort rejects.
 */
import { PlatformFailure } from '../failure';
import type { Http, HttpRequest, HttpResponse, Task, TransferProgress } from '../platform';
import { blobOf, register } from './fileStore';

/** No operation of the network lasts longer, whatever the caller asks for. */
const TIMEOUT_CEILING_MS = 60_000;

/**
 * A caller can shorten the wait but not stretch it: 5000 stays 5000, while 90000 and no value at
 * all give 60000.
 */
const limited = (timeoutMs = TIMEOUT_CEILING_MS): number => Math.min(timeoutMs, TIMEOUT_CEILING_MS);

export function createHttp(): Http {
  return {
    request,
    upload({ filePath, name, formData = {}, ...target }) {
      // Runs inside the transfer, so a file that cannot be read rejects the task's result instead
      // of throwing out of upload.
      const form = async (): Promise<FormData> => {
        const body = new FormData();
        for (const [field, value] of Object.entries(formData)) body.append(field, value);
        const file = await blobOf(filePath);
        body.append(name, file, file.name);
        return body;
      };
      const task = transfer('uploadFile', { ...target, method: 'POST', responseType: 'text' }, form);
      return { ...task, result: task.result.then((xhr) => ({ statusCode: xhr.status, data: xhr.responseText })) };
    },
    download(target) {
      const task = transfer('downloadFile', { ...target, method: 'GET', responseType: 'blob' });
      // The query goes first, since it may hold slashes itself: "a/b.png?v=1/2" gives "b.png". An
      // address that ends in a slash leaves nothing and gets "file".
      const name = target.url.replace(/[?#].*$/, '').replace(/^.*\//, '') || 'file';
      return {
        ...task,
        result: task.result.then((xhr) => ({
          statusCode: xhr.status,
          tempFilePath: register(xhr.response as Blob, name),
        })),
      };
    },
  };
}

function request({ url, method = 'GET', headers, body, timeoutMs, credentials }: HttpRequest): Task<HttpResponse> {
  const stop = new AbortController();
  // The timer runs until the body has been read too, not just the headers. The reason given to
  // abort becomes the end of the failure's message, "timeout" here and "abort" for the caller.
  const timer = setTimeout(() => stop.abort('timeout'), limited(timeoutMs));
  const answer = async (): Promise<HttpResponse> => {
    try {
      const response = await fetch(url, {
        method,
        signal: stop.signal,
        cache: 'no-store',
        ...(headers && { headers }),
        ...(body !== undefined && { body }),
        ...(credentials === false && { credentials: 'omit' }),
      });
      // NaN when the answer has no readable date.
      const sentAt = Date.parse(response.headers.get('date') ?? '');
      return { statusCode: response.status, data: parsed(await response.text()), sentAt };
    } catch {
      const reason: unknown = stop.signal.reason;
      throw new PlatformFailure(`request:fail${stop.signal.aborted ? ` ${String(reason)}` : ''}`);
    } finally {
      clearTimeout(timer);
    }
  };
  return { result: answer(), abort: () => stop.abort('abort'), onProgress: () => {} };
}

/**
 * Text that is not JSON, an empty body included, is handed on as it came.
 */
function parsed(text: string): unknown {
  try {
    return JSON.parse(text) as unknown;
  } catch {
    return text;
  }
}

interface Target {
  method: 'GET' | 'POST';
  url: string;
  headers?: Record<string, string>;
  timeoutMs?: number;
  responseType: XMLHttpRequestResponseType;
}

/** Files go by XMLHttpRequest: `fetch` does not tell how far an upload has come. */
function transfer(
  operation: string,
  { method, url, headers = {}, timeoutMs, responseType }: Target,
  body: () => Promise<FormData | null> = async () => null,
): Task<XMLHttpRequest> {
  const xhr = new XMLHttpRequest();
  const listeners = new Set<(progress: TransferProgress) => void>();
  // Aborting an XMLHttpRequest that was not sent yet fires no event, so this flag is what stops a
  // transfer whose body is still being prepared.
  let aborted = false;

  const report = ({ loaded, total, lengthComputable }: ProgressEvent): void => {
    // 50 of 200 bytes are 25 percent. Where the length is unknown, percent and expected stay 0 and
    // only the transferred bytes grow.
    const percent = lengthComputable && total > 0 ? Math.round((loaded / total) * 100) : 0;
    for (const listener of listeners)
      listener({ percent, transferred: loaded, expected: lengthComputable ? total : 0 });
  };

  const sent = async (): Promise<XMLHttpRequest> => {
    const form = await body();
    // Reading the file takes a moment, in which the transfer may have been called off.
    if (aborted) throw new PlatformFailure(`${operation}:fail abort`);
    return new Promise((resolve, reject) => {
      const fail = (reason: string) => () => reject(new PlatformFailure(`${operation}:fail ${reason}`));
      xhr.open(method, url);
      xhr.responseType = responseType;
      xhr.timeout = limited(timeoutMs);
      for (const [name, value] of Object.entries(headers)) xhr.setRequestHeader(name, value);
      (method === 'POST' ? xhr.upload : xhr).onprogress = report;
      xhr.onload = () => resolve(xhr);
      xhr.onerror = fail('request:fail');
      xhr.ontimeout = fail('timeout');
      xhr.onabort = fail('abort');
      xhr.send(form);
    });
  };

  return {
    result: sent(),
    abort: () => {
      aborted = true;
      xhr.abort();
    },
    onProgress: (listener) => void listeners.add(listener),
  };
}
