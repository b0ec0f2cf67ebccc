import { readFile } from 'node:fs/promises';
import { Refusal } from '../http/refusal';
import { inkOfPng } from './picture';
import { readWord, type Verdict } from './reading';
import { shippedShapes } from './shapes';

export const INVALID_PICTURE = '手写图片无效，请重写后重试';

/** What a PNG file says, compared with the word that was asked for. */
export async function readWriting(file: string, expected: string): Promise<Verdict> {
  // The file is gone when the same picture is being judged twice at once.
  const ink = await readFile(file).then(inkOfPng, () => undefined);
  if (!ink) throw new Refusal(INVALID_PICTURE);
  const verdict = readWord(shippedShapes(), ink, expected);
  if (!verdict) throw new Refusal('没有识别到假名，请重写');
  return verdict;
}
