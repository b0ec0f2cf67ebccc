import { platform } from '../../../platform/current';
import { captureRequestIdentity, isSameRequestIdentity } from '../login/identity';

/** The check holds while whoever is logged in now still is. */
export function sameLogin(): () => boolean {
  const identity = captureRequestIdentity(platform.storage);
  return () => isSameRequestIdentity(identity, platform.storage);
}

/**
 * Tells the newest of a page's loads from those it has overtaken. One for each thing that is loaded; it may lie in `data`.
 *
 *     const isCurrent = this.loads.begin();
 *     const answer = await ask();
 *     if (!isCurrent()) return;
 */
export class Latest {
  // Nothing is private: the type that Vue gives to what lies in `data` would no longer pass for a `Latest`.
  count = 0;

  /** `anyLogin` is for what belongs to no learner, and for an owner that has its own answer to a change of login. */
  constructor(readonly habits: { anyLogin?: boolean } = {}) {}

  /** The check holds until a newer load begins, `drop` is called, or somebody else is logged in. */
  begin(): () => boolean {
    this.drop();
    return this.join();
  }

  /** For a step that belongs to the load that began last: it overtakes nothing. */
  join(): () => boolean {
    const { count } = this;
    const isSameLogin = this.habits.anyLogin ? () => true : sameLogin();
    return () => count === this.count && isSameLogin();
  }

  /** Whatever is on its way comes too late. */
  drop(): void {
    this.count += 1;
  }
}
