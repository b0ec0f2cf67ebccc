import type { View } from './render';

/** A picture that has a file of its own. */
export interface Picture {
  /** Below `public/`. */
  path: string;
  width: number;
  height: number;
  /** SVG shapes on the plane that `view` shows. */
  shapes: string;
  view: View;
  /** When given, the drawing is centred and its longer side fills this share of the square picture. */
  share?: number;
}
