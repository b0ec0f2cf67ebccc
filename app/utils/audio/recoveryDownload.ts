/*
 * Downloads one file within limits of time and size and reports a single result at most. `open`
 * sees to that: success, failure and calling off all go through `close`, and what arrives later
 * finds the download closed. Failures pass through `audioFailure`, which keeps the stage and the
 * codes but not the address.
 */
import { failureText } from '../../../platform/failure';
import type { Http } from '../../../platform/platform';
import { type AudioFailureRecord, audioFailure, errorCode } from './audioFailure';

const TIMEOUT_MS = 30_000;
const SIZE_LIMIT = 64 * 1024 * 1024;

interface RecoveryDownload {
  url: string;
  http: Pick<Http, 'download'>;
  removeFile: (path: string) => void;
  /** One of both is called, once, unless the download was called off. */
  onFile: (path: string) => void;
  onFailure: (failure: AudioFailureRecord) => void;
}

/** Fetches the file behind a broken stream. Answers the way to call it off; a file that comes too late is removed. */
export function downloadForRecovery({ url, http, removeFile, onFile, onFailure }: RecoveryDownload): () => void {
  let open = true;
  const task = http.download({ url });

  const close = (): void => {
    open = false;
    clearTimeout(timer);
    task.abort();
  };
  const fail = (stage: string, failure?: unknown): void => {
    if (!open) return;
    close();
    onFailure(audioFailure(`download_${stage}`, failure));
  };
  // `close` may name the timer above, as nothing calls it before this line has run.
  const timer = setTimeout(() => fail('timeout'), TIMEOUT_MS);

  task.onProgress(({ transferred, expected }) => {
    // An announced size is enough to stop early; exactly 64 MiB still passes.
    if (Math.max(transferred, expected) > SIZE_LIMIT) fail('size_limit');
  });
  task.result.then(
    ({ statusCode, tempFilePath }) => {
      if (open && statusCode === 200 && tempFilePath) {
        close();
        onFile(tempFilePath);
        return;
      }
      // Also reached by a good file that comes after closing; `fail` then does nothing.
      if (tempFilePath) removeFile(tempFilePath);
      fail(statusCode === 200 ? 'no_file' : `http_${statusCode}`);
    },
    (failure: unknown) => fail(`${kindOf(failureText(failure))}_${errorCode(failure)}`, failure),
  );
  return close;
}

function kindOf(text: string): string {
  // The first match counts: "SSL connect timed out" is a timeout.
  if (/timeout|timed out/i.test(text)) return 'timeout';
  if (/ssl|certificate|tls/i.test(text)) return 'tls';
  return /network|connect|resolve|offline|request:fail/i.test(text) ? 'network' : 'failed';
}
