import type { ReviewSubmission } from '../../../../contract/vocabulary/review';
import type { KeyValueStore } from '../../../../platform/platform';
import { learningKeys } from '../../../utils/learning/storageKeys';
import { captureRequestIdentity, isSameRequestIdentity, type RequestIdentity } from '../../../utils/login/identity';
import { recordOf } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { storeVerified } from '../../../utils/storage/safeStorage';
import type { ReviewSessionItem } from '../../../utils/review/sessionWords';

/** What a finish leads to: the done page, or out of the session. */
export type FinishIntent = 'complete' | 'exit';

export interface ReviewDraft {
  business_date: string;
  current_group: number;
  /** A finish has begun, and is resumed whenever the page is opened. */
  frozen: boolean;
  finish_intent: FinishIntent;
  words: ReviewSessionItem[];
}

/** With whose it is. */
interface StoredDraft extends ReviewDraft {
  version: 1;
  account_id: string;
}

function isDraftWord(value: unknown): value is ReviewSessionItem {
  const { entryId, taskKey, judge } = recordOf<ReviewSessionItem>(value);
  return positiveId(entryId) > 0 && Boolean(taskKey) && (judge === null || judge === 'know' || judge === 'unknow');
}

function isSubmission(value: unknown): value is ReviewSubmission {
  const { entry_id, client_token, result } = recordOf<ReviewSubmission>(value);
  return Boolean(entry_id && client_token) && (result === 'known' || result === 'unknown');
}

const isAbsent = (stored: unknown): boolean => stored === undefined || stored === null || stored === '';

/**
 * What a review session keeps on the phone, for the login that opened it: the draft of its judgements, and the one submission that is on its
 * way. A record that is malformed throws, and stays: it may hold judgements that exist nowhere else.
 */
export class ReviewStore {
  readonly identity: RequestIdentity;

  constructor(private readonly storage: KeyValueStore) {
    this.identity = captureRequestIdentity(storage);
  }

  sameAccount(): boolean {
    return isSameRequestIdentity(this.identity, this.storage);
  }

  requireAccount(): void {
    if (!this.identity.account || !this.sameAccount()) throw new Error('review_account_changed');
  }

  readDraft(): ReviewDraft | null {
    const value = this.storage.get(this.key('reviewDraft'));
    if (isAbsent(value)) return null;
    const stored = recordOf<StoredDraft>(value);
    const isOwn = stored.version === 1 && stored.account_id === this.identity.account;
    if (!isOwn || !Array.isArray(stored.words) || !stored.words.every(isDraftWord))
      throw new Error('review_draft_invalid');
    return {
      business_date: String(stored.business_date ?? ''),
      current_group: Math.max(1, Math.floor(Number(stored.current_group) || 1)),
      frozen: Boolean(stored.frozen),
      finish_intent: stored.finish_intent === 'exit' ? 'exit' : 'complete',
      words: stored.words,
    };
  }

  writeDraft(draft: ReviewDraft): void {
    const stored: StoredDraft = { version: 1, account_id: this.identity.account, ...draft };
    this.write(this.key('reviewDraft'), stored);
  }

  removeDraft(): void {
    this.storage.remove(this.key('reviewDraft'));
  }

  readPending(): ReviewSubmission[] {
    const stored = this.storage.get(this.key('reviewPending'));
    if (isAbsent(stored)) return [];
    if (!Array.isArray(stored) || !stored.every(isSubmission)) throw new Error('review_pending_invalid');
    return stored;
  }

  writePending(submissions: ReviewSubmission[]): void {
    this.write(this.key('reviewPending'), submissions);
  }

  private key(record: 'reviewDraft' | 'reviewPending'): string {
    this.requireAccount();
    return learningKeys[record](this.identity.account);
  }

  private write(key: string, value: unknown): void {
    if (!storeVerified(this.storage, key, value)) throw new Error('review_storage_failed');
  }
}
