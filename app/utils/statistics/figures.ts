import { platform } from '../../../platform/current';
import { describeLoadError } from '../../api/loadError';
import { getLearningIdentity, isLearningIdentityCurrent, type LearningIdentity } from '../learning/learningIdentity';

/** In place of a figure that is not known: a 0 would be taken for the truth. */
export const UNKNOWN = '--';

interface Habits {
  /** What a failed load leaves on the screen: nothing, unless the figures of before may stay. */
  keepsOnFailure?: boolean;
  /** Failures are logged under it. */
  logAs?: string;
}

/** Figures that a page loads for its learner. They stay while they are renewed, and never outlast the login or the day they belong to. */
export class Figures<Value> {
  value: Value | null = null;
  loading = false;
  /** As `describeLoadError` words it; empty unless the last load failed. */
  failure = '';
  private owner: LearningIdentity | null = null;
  private generation = 0;

  constructor(private readonly habits: Habits = {}) {}

  /** Whether this load brought the figures. `read` answers `null`, or throws, when there are none to be had. */
  async load(read: () => Promise<Value | null>): Promise<boolean> {
    const { storage } = platform;
    if (!this.owner || !isLearningIdentityCurrent(this.owner, storage)) this.value = null;
    const owner = (this.owner = getLearningIdentity(storage));
    const generation = ++this.generation;
    this.loading = true;
    this.failure = '';

    let failure: unknown;
    const value = await read().catch((error: unknown) => {
      failure = error;
      return null;
    });
    if (generation !== this.generation) return false;

    this.loading = false;
    const isOwn = isLearningIdentityCurrent(owner, storage);
    if (isOwn && value !== null) {
      this.value = value;
      return true;
    }
    if (failure && this.habits.logAs) console.error(this.habits.logAs, failure);
    if (!isOwn || !this.habits.keepsOnFailure) this.value = null;
    this.failure = describeLoadError(failure);
    return false;
  }

  /** As `load`, with nothing shown in the meantime. */
  loadAnew(read: () => Promise<Value | null>): Promise<boolean> {
    this.value = null;
    return this.load(read);
  }

  /** What is on its way comes too late. */
  stop(): void {
    this.generation += 1;
    this.loading = false;
  }
}
