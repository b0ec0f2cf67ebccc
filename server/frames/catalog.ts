import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { FrameCategory, FrameSource } from '../../contract/avatarFrame';
import { projectFolder } from '../settings';

/** A frame of `content/frames.json`. Learners own it by its id; other content and its picture know it by its name. */
export interface Frame {
  id: number;
  name: string;
  title: string;
  source: FrameSource;
  /** Frames of the catalogue only. */
  category?: number;
  points?: number;
  offSale?: boolean;
}

export const frameCatalog = JSON.parse(readFileSync(join(projectFolder, 'content/frames.json'), 'utf8')) as {
  categories: FrameCategory[];
  frames: Frame[];
};

export const framePicture = ({ name }: Pick<Frame, 'name'>): string => `/static/frames/${name}.png`;

/** For names in content files: one that is unknown is a fault of that file. */
export function frameNamed(name: string): Frame {
  const frame = frameCatalog.frames.find((known) => known.name === name);
  if (!frame) throw new Error(`There is no frame "${name}".`);
  return frame;
}
