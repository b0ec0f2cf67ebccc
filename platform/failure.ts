/**
 * What every promise of the platform rejects with. Pages and services read `errMsg`: a time-out says "timeout", a missing connection
 * "request:fail", something the person called off "cancel", a refused microphone "auth deny".
 */
export class PlatformFailure extends Error {
  readonly errMsg: string;

  constructor(errMsg: string) {
    super(errMsg);
    this.errMsg = errMsg;
  }
}

/** The text of anything that was thrown, for tests such as "was it called off?". */
export function failureText(failure: unknown): string {
  if (typeof failure === 'string') return failure;
  if (typeof failure !== 'object' || failure === null) return '';
  const { errMsg, message } = failure as { errMsg?: unknown; message?: unknown };
  if (typeof errMsg === 'string' && errMsg) return errMsg;
  return typeof message === 'string' ? message : '';
}

/** A browser does some things only in answer to a tap, such as playing the first sound. */
export const wantsTapFirst = (failure: unknown): boolean => failureText(failure).includes('wants a tap first');
