import { Load, type LoadOutcome } from './load';

/** A load that keeps the one thing it brings. */
export class Fetched<Value> extends Load {
  value: Value | null = null;

  /** What was there stays until the answer comes, and also when none does. */
  refresh(ask: () => Promise<Value>): Promise<LoadOutcome> {
    return this.run(ask, (value) => (this.value = value));
  }

  /** For another thing than the one that is shown: that goes at once. */
  replace(ask: () => Promise<Value>): Promise<LoadOutcome> {
    this.value = null;
    return this.refresh(ask);
  }
}
