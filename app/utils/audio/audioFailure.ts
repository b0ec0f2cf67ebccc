import { failureText } from '../../../platform/failure';

/** What support gets to see of a sound that failed: where, and the system's own codes. Never an address. */
export interface AudioFailureRecord {
  errCode: number;
  errMsg: string;
}

const SYSTEM_CODES =
  /\b(NSURLErrorDomain|AVFoundationErrorDomain|NSOSStatusErrorDomain|NSCocoaErrorDomain|kCFErrorDomainCFNetwork|NativeAudio|VarnAudio):-?\d+/g;

export function audioFailure(stage: string, failure?: unknown): AudioFailureRecord {
  const errCode = errorCode(failure);
  const systemCodes = failureText(failure).match(SYSTEM_CODES) ?? [];
  return { errCode, errMsg: [`audio:${stage} code=${errCode}`, ...systemCodes].join(' ') };
}

export function errorCode(failure: unknown): number {
  const code = (failure as { errCode?: unknown } | null | undefined)?.errCode;
  return typeof code === 'number' && Number.isFinite(code) ? code : 0;
}
