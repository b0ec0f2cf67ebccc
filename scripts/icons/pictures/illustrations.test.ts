import { expect, it } from 'vitest';
import { opticalAssetRatios } from '../../../app/components/icons/iconPictures';
import { drawnBox, shownView } from '../render';
import { illustrationPictures } from './illustrations';

it('gives every illustration the size that the app counts on', () => {
  const drawn = illustrationPictures.map((picture) => {
    const view = shownView(picture);
    const [, , width, height] = drawnBox(picture.shapes, view);
    return [picture.path.split('/').pop(), Math.max(width, height) / view[2]] as const;
  });
  expect(Object.fromEntries(drawn)).toEqual(
    Object.fromEntries(Object.entries(opticalAssetRatios).map(([file, ratio]) => [file, expect.closeTo(ratio, 2)])),
  );
});
