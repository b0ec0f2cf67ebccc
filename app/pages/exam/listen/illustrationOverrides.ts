/*
 * Removes from a question's pictures the one that a verified figure already shows. The override
 * for the paper, set and item is looked up first, then the figure is matched by identity, address
 * and size, and only then is the older picture filtered out. Whenever a step finds no match, the
 * illustrations are returned as they came in.
 */
import { illustrationOriginAllowList } from '../../../config';
import { sourceFigureAssetUrl, type SourceFigureCheck } from '../../../utils/exam/figures/sourceFigureContract';
import { imagesOf } from '../../../utils/exam/figures/sourceFigureLoad';
import type { ExamQuestion } from '../../../utils/exam/questions/examQuestion';
import { illustrationUrl, STORAGE_FOLDER, validateIllustrations } from '../../../utils/exam/questions/illustrations';

interface Picture {
  attachmentId: number;
  width: number;
  height: number;
}

/** An older picture of an item, and the verified figure that shows the same. */
interface IllustrationOverride {
  paperId: number;
  setId: number;
  itemId: number;
  legacy: Picture & { url: string };
  source: Picture & { figureKey: string; sha256: string; receiptSha256: string };
}

/** No paper that ships has a picture twice. */
export const legacyIllustrationOverrides: readonly IllustrationOverride[] = [];

/** The pictures of a question, without one that its verified figure replaces. `figures` is the check of those figures. */
export function illustrationsBesideFigures(
  question: Pick<ExamQuestion, 'illustrations' | 'set_id' | 'question_item_id'>,
  paperId: string,
  figures: SourceFigureCheck | null,
  overrides: readonly IllustrationOverride[],
): unknown {
  const { illustrations, set_id, question_item_id } = question;
  // Used for the filtering at the end; the early returns hand back the raw value and not this
  // checked list.
  const pictures = validateIllustrations(illustrations);
  const row = overrides.find(
    (one) => one.paperId === Number(paperId) && one.setId === set_id && one.itemId === question_item_id,
  );
  // A figure that is not both valid and allowed to be shown replaces nothing, or the learner could
  // be left with neither picture.
  if (!pictures || !row || figures?.status !== 'valid' || !figures.executionAllowed) return illustrations;

  const { legacy, source } = row;
  const hasSize = (one: Omit<Picture, 'attachmentId'>, { width, height }: Picture) =>
    one.width === width && one.height === height;
  // The parts and their order must equal the identity on the figure's block, as in
  // `item_panel:map:9:` followed by the two hashes.
  const identity = ['item_panel', source.figureKey, source.attachmentId, source.sha256, source.receiptSha256].join(':');
  const address = sourceFigureAssetUrl(`/uploads/new-materials-20261010/${source.sha256}.png`);
  if (
    !imagesOf(figures).some((block) => block.identity === identity && block.src === address && hasSize(block, source))
  )
    return illustrations;

  // The older picture may be stored under its bare path or under one of the allowed origins, so
  // each of these forms is accepted.
  const stored = illustrationOriginAllowList.map((origin) => origin + STORAGE_FOLDER + legacy.url);
  const addresses = [legacy.url, ...stored].map((url) => illustrationUrl(url));
  // Attachment, address and size must all agree before a picture is dropped; one that shares only
  // the id stays.
  return pictures.filter(
    (one) => !(one.attachmentId === legacy.attachmentId && addresses.includes(one.url) && hasSize(one, legacy)),
  );
}
