import { describeLoadError } from '../../api/request/loadError';
import { Latest, sameLogin } from './latest';

/** A stale load was overtaken or dropped, and has changed nothing. */
export type LoadOutcome = 'loaded' | 'failed' | 'stale';

interface FailureHabits {
  /** What the learner is told when the failure has no text of its own. */
  failureText?: string;
  /** Failures are logged under it. */
  logAs?: string;
}

/** One thing that a page has from the server, and how the newest attempt to get it stands. It may lie in `data`. */
export class Fetched<Value> {
  value: Value | null = null;
  loading = false;
  /** What the learner is told about the last attempt; empty while all is well. */
  failure = '';
  readonly attempts = new Latest({ anyLogin: true });

  constructor(readonly onFailure: FailureHabits = {}) {}

  /** What was there stays until the answer comes, and also when none does. An answer for another login is a failure. */
  async refresh(ask: () => Promise<Value>): Promise<LoadOutcome> {
    const isNewest = this.attempts.begin();
    const isSameLogin = sameLogin();
    this.loading = true;
    this.failure = '';
    try {
      const value = await ask();
      if (!isNewest()) return 'stale';
      if (!isSameLogin()) throw new Error('请登录后重新加载');
      this.value = value;
      return 'loaded';
    } catch (error) {
      if (!isNewest()) return 'stale';
      const { failureText, logAs } = this.onFailure;
      if (logAs) console.error(logAs, error);
      this.failure = describeLoadError(error, failureText);
      return 'failed';
    } finally {
      if (isNewest()) this.loading = false;
    }
  }

  /** For another thing than the one that is shown: that goes at once. */
  replace(ask: () => Promise<Value>): Promise<LoadOutcome> {
    this.value = null;
    return this.refresh(ask);
  }

  /** Whatever is on its way comes too late. */
  drop(): void {
    this.attempts.drop();
    this.loading = false;
  }
}
