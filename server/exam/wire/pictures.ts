/*
 * Turns a question's pictures into what the app is sent: a plain list for illustrations, and for
 * figures a contract together with its execution record. Every figure passes through identityOf
 * twice, once for its binding and once for its panel, so that both carry the same key, size and
 * digests. The pin of the question is spread into binding, owner and execution record alike.
 * Nothing is stored here; all of it is derived from the question handed in.
 */
import type { PaperPicture } from '../../../contract/exam/paper';
import type { Illustration } from '../../../contract/exam/session';
import type { FigureBlock, PrintedFigures } from '../../../contract/exam/snapshots';
import type { Question } from '../bank/question';
import { pinOf, sourceIdOf } from './snapshots';

/** The app loads the pictures of questions from addresses of these two forms and from no others. */
export const illustrationPath = (paperId: number, { sha256 }: PaperPicture): string =>
  `/uploads/exam/illustrations/${String(paperId).padStart(8, '0')}/${sha256.slice(0, 32)}.png`;
/**
 * The name is the full digest and the path has no paper in it, so one digest has one address
 * whichever paper shows it.
 */
export const figurePath = ({ sha256 }: PaperPicture): string => `/uploads/new-materials-20261010/${sha256}.png`;

/**
 * The paper's id is part of each address, padded to eight digits: pictures of paper 42 lie under
 * 00000042.
 */
export const illustrationsOf = (paperId: number, pictures: PaperPicture[]): Illustration[] =>
  pictures.map((picture) => ({
    attachmentId: picture.id,
    url: illustrationPath(paperId, picture),
    width: picture.width,
    height: picture.height,
    filename: `${picture.name}.png`,
  }));

/** What a figure's binding, receipt and panel all say of it. Its source is its drawing, of which it shows the whole. */
const identityOf = ({ id, width, height, sha256, source_sha256 }: PaperPicture) => ({
  figure_key: `figure-${id}`,
  width,
  height,
  source_id: sourceIdOf(source_sha256),
  source_sha256,
  image_sha256: sha256,
});

function imageBlockOf(question: Question, figure: PaperPicture): FigureBlock {
  const { id, bytes, width, height, sha256, source_sha256 } = figure;
  // Made once and used twice: as it stands inside the receipt, and with receipt_sha256 added as
  // the binding of the block.
  const binding = {
    ...pinOf(question),
    ...identityOf(figure),
    slot: 'item_panel',
    source_attachment_id: id,
    image_attachment_id: id,
    public_asset_uri: figurePath(figure),
    bytes,
  };
  // The picture counts as its own single page, so page size and rectangle both come from it: 800
  // by 600 gives the rectangle [0, 0, 800, 600].
  return {
    kind: 'source_image',
    slot: binding.slot,
    figure_key: binding.figure_key,
    panel_mode: 'whole_source_panel',
    alt: '原卷图像',
    caption: null,
    binding: { ...binding, receipt_sha256: source_sha256 },
    receipt: {
      schema: 'source-figure-pixel-receipt-v1',
      synthetic_fixture: false,
      binding,
      rootproof_sha256: source_sha256,
      page_image_sha256: sha256,
      page_1based: 1,
      source_page_count: 1,
      page_width: width,
      page_height: height,
      rect_pixels: [0, 0, width, height],
      pixel_evidence_mode: 'original_crop_exact',
    },
  };
}

/** The contract of an item's figures, whose they are, and the record that clears them for answering. */
export function sourceFigureFields(question: Question): Partial<PrintedFigures> {
  const { paper, item } = question;
  // The empty object lets questionRow spread the result without adding a single source_figure key.
  if (item.figures.length === 0) return {};
  const digest = paper.source_sha256;
  // Content is pinned by the question's digest, the contract by that of the paper's source. The
  // execution record takes these fields alone, while the owner adds the two ledger digests.
  const pinned = { ...pinOf(question), content_sha256: question.digest, contract_inner_sha256: digest };
  const owner = { ...pinned, ledger_payload_sha256: digest, ledger_provenance_sha256: digest };
  return {
    source_figure_status: 'ready',
    source_figure_owner: owner,
    source_figures: {
      version: 1,
      resource_key: `source-figures:paper:${paper.id}`,
      ...owner,
      blocks: item.figures.map((figure) => imageBlockOf(question, figure)),
      source_pixel_identity_status: 'server_pinned_evidence',
      // A contract never clears itself: that is the part of the execution record.
      content_review: 'pending',
      layout_review: 'pending',
      execution_allowed: false,
      synthetic_fixture: false,
      public_asset_uri_protection_claim: false,
    },
    source_figure_execution: {
      version: 1,
      ...pinned,
      panels: item.figures.map((figure) => ({
        panel_kind: 'question_illustration',
        ...identityOf(figure),
        receipt_sha256: figure.source_sha256,
        uri: figurePath(figure),
        role_review_sha256: digest,
        option_keys: item.options.map(({ key }) => key),
        visible_labels: [],
      })),
    },
  };
}
