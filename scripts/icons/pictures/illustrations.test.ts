/*
 * Checks every drawing named in `opticalAssetRatios`: the longer side of its drawn box, divided by
 * the width of the shown view, must agree with the listed ratio to two decimals.
 */
import { expect, it } from 'vitest';
import { opticalAssetRatios } from '../../../app/components/icons/iconPictures';
import { drawnBox, shownView } from '../render';
import { illustrationPictures } from './illustrations';

it.each(Object.entries(opticalAssetRatios))('draws %s at the size that the app counts on', (file, ratio) => {
  const picture = illustrationPictures.find(({ path }) => path.endsWith(`/${file}`));
  if (!picture) throw new Error('No such picture');
  const view = shownView(picture);
  const [, , width, height] = drawnBox(picture.shapes, view);
  expect(Math.max(width, height) / view[2]).toBeCloseTo(ratio, 2);
});
