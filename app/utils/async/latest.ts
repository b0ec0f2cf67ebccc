import { platform } from '../../../platform/current';
import { captureRequestIdentity, isSameRequestIdentity } from '../login/identity';

/**
 * Tells the newest of a page's loads from those it has overtaken. One for each thing that is loaded; it may lie in `data`.
 *
 *     const isCurrent = this.loads.begin();
 *     const answer = await ask();
 *     if (!isCurrent()) return;
 */
export class Latest {
  private count = 0;

  /** The check holds until a newer load begins, `drop` is called, or somebody else is logged in. */
  begin(): () => boolean {
    const number = ++this.count;
    const identity = captureRequestIdentity(platform.storage);
    return () => number === this.count && isSameRequestIdentity(identity, platform.storage);
  }

  /** Whatever is on its way comes too late. */
  drop(): void {
    this.count += 1;
  }
}
