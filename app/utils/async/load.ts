import { describeLoadError } from '../../api/request/loadError';
import { Latest, sameLogin } from './latest';

/** A stale load was overtaken or dropped, and has changed nothing. */
export type LoadOutcome = 'loaded' | 'failed' | 'stale';

interface FailureHabits {
  /** What the learner is told when the failure is none of the usual ones. */
  failureText?: string | ((failure: unknown) => string);
  /** Failures are logged under it. */
  logAs?: string;
}

/** How the newest attempt to get something from the server stands. It may lie in `data`. */
export class Load {
  loading = false;
  /** What the learner is told about the last attempt; empty while all is well. */
  failure = '';
  readonly attempts = new Latest({ anyLogin: true });

  constructor(readonly onFailure: FailureHabits = {}) {}

  /** Only the newest attempt's answer reaches `take`. An answer for another login is a failure. */
  async run<Answer>(ask: () => Promise<Answer>, take: (answer: Answer) => void): Promise<LoadOutcome> {
    const isNewest = this.attempts.begin();
    const isSameLogin = sameLogin();
    this.loading = true;
    this.failure = '';
    try {
      const answer = await ask();
      if (!isNewest()) return 'stale';
      if (!isSameLogin()) throw new Error('请登录后重新加载');
      take(answer);
      return 'loaded';
    } catch (error) {
      if (!isNewest()) return 'stale';
      const { failureText: text, logAs } = this.onFailure;
      if (logAs) console.error(logAs, error);
      this.failure = describeLoadError(error, (typeof text === 'function' ? text(error) : text) || undefined);
      return 'failed';
    } finally {
      if (isNewest()) this.loading = false;
    }
  }

  /** Whatever is on its way comes too late. */
  drop(): void {
    this.attempts.drop();
    this.loading = false;
  }
}
