import { platform } from '../../../platform/current';
import { Fetched } from '../async/fetched';
import { getLearningIdentity, isLearningIdentityCurrent, type LearningIdentity } from '../learning/learningIdentity';
import { studyDay } from '../time/studyDay';

/** In place of a figure that is not known: a 0 would be taken for the truth. */
export const UNKNOWN = '--';

export interface Figure {
  label: string;
  /** Absent while it is not known. */
  value?: number | string | null;
  unit?: string;
  /** The name of one of the illustrations. */
  picture?: string;
}

interface Habits {
  /** A failed load leaves nothing on the screen, unless the figures of before may stay. */
  keepsOnFailure?: boolean;
  /** Failures are logged under it. */
  logAs?: string;
}

/** Figures that a page loads for its learner. They stay while they are renewed, and never outlast the login or the day they belong to. */
export class Figures<Value> extends Fetched<Value> {
  private owner: LearningIdentity | null = null;

  constructor(private readonly habits: Habits = {}) {
    super();
  }

  /** Whether this load brought the figures. `read` answers `null`, or throws, when there are none to be had. */
  async load(read: () => Promise<Value | null>): Promise<boolean> {
    const { storage } = platform;
    const { keepsOnFailure, logAs } = this.habits;
    const isOwn = () => this.owner !== null && isLearningIdentityCurrent(this.owner, storage);
    if (!isOwn()) this.value = null;
    this.owner = getLearningIdentity(storage);
    const { businessDate } = this.owner;

    const outcome = await this.refresh(async () => {
      const value = await read();
      if (value === null || !isOwn()) throw new Error('figures_unavailable');
      return value;
    });
    // Asked before midnight, answered after it.
    if (outcome === 'failed' && businessDate !== studyDay()) return this.load(read);
    if (outcome === 'failed' && logAs) console.error(logAs, this.failure);
    if (outcome === 'failed' && !(keepsOnFailure && isOwn())) this.value = null;
    return outcome === 'loaded';
  }

  /** As `load`, with nothing shown in the meantime. */
  loadAnew(read: () => Promise<Value | null>): Promise<boolean> {
    this.value = null;
    return this.load(read);
  }
}
