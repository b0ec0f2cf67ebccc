/*
 * Checks that an older picture disappears beside a verified figure only when the figure matches
 * the override exactly. Both cases use the same two pictures and the same override, and differ in
 * the width of the figure's block.
 */
import { expect, it } from 'vitest';
import { type SourceFigureCheck, sourceFigureAssetUrl } from '../../../utils/exam/figures/sourceFigureContract';
import { illustrationsBesideFigures } from './illustrationOverrides';

it.each([
  [795, [2]],
  [794, [1, 2]],
])('leaves beside a verified figure of width %d the pictures %j', (width, left) => {
  const [sha256, receiptSha256] = ['a'.repeat(64), 'b'.repeat(64)];
  const illustrations = [1, 2].map((attachmentId) => {
    const url = `/uploads/exam/illustrations/20261102/${String(attachmentId).repeat(32)}.jpg`;
    return { attachmentId, url, width: 10, height: 10, filename: 'map.jpg' };
  });
  // The width of 795 is what the override expects. A block of 794 misses it by one pixel, so both
  // pictures stay.
  const source = { figureKey: 'map', attachmentId: 9, sha256, receiptSha256, width: 795, height: 621 };
  const identity = `item_panel:map:9:${sha256}:${receiptSha256}`;
  const src = sourceFigureAssetUrl(`/uploads/new-materials-20261010/${sha256}.png`);
  const blocks = [{ kind: 'source_image', identity, src, width, height: 621 }];
  const shown = illustrationsBesideFigures(
    { illustrations, set_id: 2, question_item_id: 3 },
    '1',
    { status: 'valid', executionAllowed: true, blocks } as SourceFigureCheck,
    [{ paperId: 1, setId: 2, itemId: 3, legacy: illustrations[0]!, source }],
  );
  expect(shown).toMatchObject(left.map((attachmentId) => ({ attachmentId })));
});
