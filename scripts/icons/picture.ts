import type { Drawing } from './render';

/** A picture that has a file of its own. */
export interface Picture extends Drawing {
  /** Below `public/`. */
  path: string;
  width: number;
  height: number;
}
