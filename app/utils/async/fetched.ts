import { platform } from '../../../platform/current';
import { describeLoadError } from '../../api/request/loadError';
import { captureRequestIdentity, isSameRequestIdentity } from '../login/identity';

/** One thing that a page has from the server, and how the newest attempt to get it stands. It may lie in `data`. */
export class Fetched<Value> {
  value: Value | null = null;
  loading = false;
  /** What the learner is told about the last attempt; empty while all is well. */
  failure = '';
  attempt = 0;

  constructor(readonly failureText?: string) {}

  /** What was there stays until the answer comes, and also when none does. An answer for another login is a failure. */
  async refresh(ask: () => Promise<Value>): Promise<'loaded' | 'failed' | 'stale'> {
    const attempt = ++this.attempt;
    const identity = captureRequestIdentity(platform.storage);
    this.loading = true;
    this.failure = '';
    try {
      const value = await ask();
      if (attempt !== this.attempt) return 'stale';
      if (!isSameRequestIdentity(identity, platform.storage)) throw new Error('请登录后重新加载');
      this.value = value;
      return 'loaded';
    } catch (error) {
      if (attempt !== this.attempt) return 'stale';
      this.failure = describeLoadError(error, this.failureText);
      return 'failed';
    } finally {
      if (attempt === this.attempt) this.loading = false;
    }
  }

  /** For another thing than the one that is shown: that goes at once. */
  replace(ask: () => Promise<Value>): Promise<'loaded' | 'failed' | 'stale'> {
    this.value = null;
    return this.refresh(ask);
  }

  /** Whatever is on its way comes too late. */
  drop(): void {
    this.attempt += 1;
    this.loading = false;
  }
}
