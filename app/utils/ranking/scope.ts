import { platform } from '../../../platform/current';
import type { KeyValueStore } from '../../../platform/platform';
import { captureRequestIdentity, type RequestIdentity } from '../login/identity';
import { getLoginEpoch } from '../login/loginEpoch';
import { readUserInfo } from '../login/storedLogin';

type Readable = Pick<KeyValueStore, 'get'>;

/** Who sees a ranking. The learner's own frame is drawn in it, so another frame makes it another ranking. */
export interface RankingScopeIdentity extends RequestIdentity {
  frame: string;
  /** 0 while nobody is logged in. */
  epoch: number;
}

function readFrame(storage: Readable): string {
  try {
    return String(readUserInfo(storage).avatar_frame_url ?? '');
  } catch {
    return '';
  }
}

export function getRankingScopeIdentity(storage: Readable = platform.storage): RankingScopeIdentity {
  const { token, account } = captureRequestIdentity(storage);
  return { token, account, frame: readFrame(storage), epoch: token ? getLoginEpoch(storage) : 0 };
}

export function isSameRankingScope(
  saved: RankingScopeIdentity | null | undefined,
  storage: Readable = platform.storage,
): boolean {
  const now = getRankingScopeIdentity(storage);
  return (
    saved?.token === now.token &&
    saved.account === now.account &&
    saved.frame === now.frame &&
    saved.epoch === now.epoch
  );
}

/** A read of a ranking that came to nothing; `message` and `code` are the same. */
export class RankingFailure extends Error {
  readonly code: string;

  constructor(code: string) {
    super(code);
    this.code = code;
  }
}
