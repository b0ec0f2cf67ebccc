/*
 * Checks a contract of source figures against the item it is expected to belong to and turns it
 * into blocks for display. Control runs from the outside in: the keys and head of the contract,
 * then each block, and for a picture its binding and its receipt. Every rule is a `demand` that
 * throws a code, and the validator catches it, so one broken block fails the whole contract and no
 * partial list gets out. The blocks of one call share a set of figure keys, which keeps those keys
 * unique. Even a valid result keeps `ready` and `executionAllowed` false.
 */
import type {
  FigureBinding,
  FigureBlock,
  FigureContract,
  FigureOwner,
  FigureReceipt,
} from '../../../../contract/exam/snapshots';
import { apiBaseUrl } from '../../../config';
import { type FieldsOf, isRecord, type NameIn, recordOf } from '../../records/fields';
import { isWholeFrom } from '../../records/numbers';
import { errorCodeOf } from '../examErrors';
import { isPictureSize, originOf } from '../questions/illustrations';
import { sanitizeExamHtml } from '../richText/sanitizeExamHtml';
import { hasExactKeys, isDigest, isSourceId } from '../snapshots/snapshotOwner';

interface DisplayBlock {
  key: string;
  /** The identity of the check that this block came out of. */
  contractIdentity: string;
}

interface SourceFigureText extends DisplayBlock {
  kind: 'text';
  html: string;
}

export interface SourceFigureImage extends DisplayBlock {
  kind: 'source_image';
  slot: string;
  figure_key: string;
  identity: string;
  src: string;
  width: number;
  height: number;
  alt: string;
  caption: null;
}

export type SourceFigureDisplayBlock = SourceFigureText | SourceFigureImage;

export interface SourceFigureCheck {
  status: 'absent' | 'valid' | 'error';
  /** Of the first rule that is broken. */
  code: string;
  /** Identity and blocks are empty unless it is valid. */
  identity: string;
  blocks: SourceFigureDisplayBlock[];
  /** Only the component that loads the pictures can tell. */
  ready: false;
  executionAllowed: boolean;
}

export const OWNER_IDS = ['paper_id', 'set_id', 'item_id'] as const;
export const OWNER_REVISIONS = ['paper_revision', 'set_revision'] as const;
/**
 * These five values tie the levels together: the contract must agree with the expected owner in
 * them, and each binding with the contract.
 */
const PLACE = [...OWNER_IDS, ...OWNER_REVISIONS] as const;
const PINS = ['ledger_payload_sha256', 'ledger_provenance_sha256', 'contract_inner_sha256'] as const;
export const OWNER_KEYS = [...PLACE, 'content_sha256', ...PINS] as const;

const REVIEWS = ['content_review', 'layout_review'] as const;
const CLAIMS = ['execution_allowed', 'synthetic_fixture', 'public_asset_uri_protection_claim'] as const;
/**
 * A field that the server adds to the contract has to be added here too, or the exact comparison
 * of keys refuses the contract.
 */
const CONTRACT_KEYS: readonly (keyof FigureContract)[] = [
  'version',
  'resource_key',
  'blocks',
  'source_pixel_identity_status',
  ...OWNER_KEYS,
  ...REVIEWS,
  ...CLAIMS,
];
const IMAGE_KEYS: readonly (keyof FigureBlock)[] = [
  'kind',
  'slot',
  'figure_key',
  'panel_mode',
  'alt',
  'caption',
  'binding',
  'receipt',
];
const MEASURES = ['source_attachment_id', 'image_attachment_id', 'bytes', 'width', 'height'] as const;
/**
 * What a binding and the copy of it inside the receipt must both hold. The binding has
 * `receipt_sha256` besides, which the copy does not.
 */
const RECEIPTED_KEYS: readonly (keyof FigureBinding)[] = [
  ...PLACE,
  ...MEASURES,
  'slot',
  'figure_key',
  'source_id',
  'source_sha256',
  'image_sha256',
  'public_asset_uri',
];
const PAGE_MEASURES = ['page_1based', 'source_page_count', 'page_width', 'page_height'] as const;
const RECEIPT_DIGESTS = ['rootproof_sha256', 'page_image_sha256'] as const;
const RECEIPT_KEYS: readonly (keyof FigureReceipt)[] = [
  'schema',
  'synthetic_fixture',
  'binding',
  'rect_pixels',
  'pixel_evidence_mode',
  ...RECEIPT_DIGESTS,
  ...PAGE_MEASURES,
];
/** Only on the receipt of a picture that was redrawn for learners. */
const APPROVAL = 'student_derivative_approval_sha256';

type BindingFields = FieldsOf<FigureBlock['binding']>;
type ReceiptFields = FieldsOf<FigureReceipt, typeof APPROVAL>;

const ALT = '原卷图像';
const ASSET_FOLDER = '/uploads/new-materials-20261010/';
/**
 * Anchored at both ends, so a query, a further folder or capital hex digits are refused.
 */
const ASSET_URI = new RegExp(`^${ASSET_FOLDER}[0-9a-f]{64}\\.png$`);
const MAX_BLOCKS = 64;
/**
 * Counted in UTF-8 bytes, not characters: a kanji commonly takes three.
 */
const MAX_TEXT_BYTES = 200_000;
/**
 * 20 × 1024 × 1024 bytes.
 */
const MAX_IMAGE_BYTES = 20_971_520;

/** Ends a check with the code of the rule that doesn't hold. */
export function demand(holds: unknown, rule: string): asserts holds {
  // The rule `uri_invalid` gives the code `exam_source_figure_uri_invalid`. The assertion also
  // narrows the type, so the lines after a call may rely on what it checked.
  if (!holds) throw new Error(`exam_source_figure_${rule}`);
}

type With<Key extends string> = { readonly [Name in Key]?: unknown };

/**
 * Two missing values agree as well. The presence and form of the fields therefore have to be
 * checked apart from this.
 */
export const agreeOn = <Key extends string>(keys: readonly Key[], one: With<Key>, other: With<Key>): boolean =>
  keys.every((key) => one[key] === other[key]);

const arePositive = <Key extends string>(keys: readonly Key[], record: With<Key>): boolean =>
  keys.every((key) => isWholeFrom(record[key], 1));
const areDigests = <Key extends string>(keys: readonly Key[], record: With<Key>): boolean =>
  keys.every((key) => isDigest(record[key]));

export const failedCheck = (code: string, status: 'absent' | 'error' = 'error'): SourceFigureCheck => ({
  status,
  code,
  identity: '',
  blocks: [],
  ready: false,
  executionAllowed: false,
});

/** Figures are loaded from the API's origin and from nowhere else. */
export function sourceFigureAssetUrl(uri: unknown, base = apiBaseUrl): string {
  // Throws on a bad base or address. Inside the validator that becomes a failed check; a direct
  // caller has to catch it.
  const origin = originOf(base);
  demand(origin, 'runtime_origin_invalid');
  demand(typeof uri === 'string' && ASSET_URI.test(uri), 'uri_invalid');
  return origin + uri;
}

/** Whether the figures are whole, and are those of this revision of this item. It never clears them for answering. */
export function validateSourceFigureContract(
  contract: unknown,
  expectedOwner: unknown,
  base = apiBaseUrl,
): SourceFigureCheck {
  // Only null and undefined mean that there are no figures. An empty object or an empty list of
  // blocks is an error.
  if (contract === null || contract === undefined) return failedCheck('exam_source_figures_absent', 'absent');
  try {
    demand(hasExactKeys<FigureContract>(contract, CONTRACT_KEYS), 'contract_keys_invalid');
    checkHead(contract, expectedOwner);
    const listed: unknown = contract.blocks;
    demand(Array.isArray(listed) && listed.length >= 1 && listed.length <= MAX_BLOCKS, 'blocks_invalid');

    // Ten values joined by colons. For paper 12 it starts with "source-figures:paper:12:12", the
    // resource key followed by the paper id.
    const identity = (['resource_key', ...OWNER_KEYS] as const).map((key) => contract[key]).join(':');
    // Made anew for each call, so keys are unique within one contract and may recur in another.
    const figureKeys = new Set<string>();
    // Anything that is not a text block goes to `readImage`, where an unknown kind breaks a rule;
    // no block is skipped.
    const blocks = listed.map((block: unknown, position) => ({
      ...(recordOf<FigureBlock>(block).kind === 'text'
        ? readText(block, position)
        : readImage(block, contract, figureKeys, base)),
      contractIdentity: identity,
    }));
    return { status: 'valid', code: '', identity, blocks, ready: false, executionAllowed: false };
  } catch (error) {
    // The fallback code serves for an error that yields no code of its own.
    return failedCheck(errorCodeOf(error) || 'exam_source_figure_invalid');
  }
}

function checkHead(contract: FieldsOf<FigureContract>, owner: unknown): void {
  demand(isRecord<FigureOwner>(owner), 'expected_owner_missing');
  // Ids start at 1, but a revision may be 0. Only the contract is tested for its form; the
  // comparison that follows holds the owner to the same values.
  const isFormed =
    arePositive(OWNER_IDS, contract) &&
    OWNER_REVISIONS.every((key) => isWholeFrom(contract[key], 0)) &&
    isDigest(contract.content_sha256);
  demand(isFormed && agreeOn([...PLACE, 'content_sha256'], contract, owner), 'owner_or_revision_mismatch');
  demand(areDigests(PINS, contract) && agreeOn(PINS, contract, owner), 'pin_mismatch');
  // The resource key must name the contract's own paper: for paper 12 exactly
  // "source-figures:paper:12".
  demand(
    contract.version === 1 &&
      contract.resource_key === `source-figures:paper:${contract.paper_id}` &&
      contract.source_pixel_identity_status === 'server_pinned_evidence',
    'scope_invalid',
  );
  // Each claim must be exactly false and each review still `pending`. A contract that declares
  // itself approved or cleared for answering is refused.
  demand(
    CLAIMS.every((key) => contract[key] === false) && REVIEWS.every((key) => contract[key] === 'pending'),
    'review_state_invalid',
  );
}

function readText(block: unknown, position: number): Omit<SourceFigureText, 'contractIdentity'> {
  demand(hasExactKeys<SourceFigureText>(block, ['kind', 'html']), 'text_keys_invalid');
  const { html } = block;
  // Half a surrogate pair has no length in UTF-8.
  const fits =
    typeof html === 'string' && !/\p{Surrogate}/u.test(html) && new TextEncoder().encode(html).length <= MAX_TEXT_BYTES;
  // The sanitizer serves as a test here and not as a repair: if it would change anything, the
  // block is refused and not shown altered. It runs only on text that is within the limit.
  demand(fits && sanitizeExamHtml(html) === html, 'text_changed');
  // The key comes from the position among all blocks, so a text in third place is "text:2".
  return { kind: 'text', html, key: `text:${position}` };
}

function readImage(
  block: unknown,
  contract: FieldsOf<FigureContract>,
  figureKeys: Set<string>,
  base: string,
): Omit<SourceFigureImage, 'contractIdentity'> {
  demand(hasExactKeys<FigureBlock>(block, IMAGE_KEYS), 'image_keys_invalid');
  const { kind, panel_mode: mode, alt, caption, binding } = block;
  demand(kind === 'source_image' && mode === 'whole_source_panel' && alt === ALT && caption === null, 'panel_invalid');
  demand(hasExactKeys<FigureBlock['binding']>(binding, [...RECEIPTED_KEYS, 'receipt_sha256']), 'binding_keys_invalid');
  // `checkHead` has already matched the contract with the expected owner, so agreeing with the
  // contract is enough here.
  demand(agreeOn(PLACE, binding, contract), 'cross_owner');

  const { slot, figure_key: figureKey } = binding;
  const isNewKey = typeof figureKey === 'string' && /^[\w:-]{1,100}$/.test(figureKey) && !figureKeys.has(figureKey);
  const isSlot = slot === 'item_panel' || slot === 'non_scored_example';
  // The block and its binding must name the same slot and key. A key used by an earlier picture
  // fails here, which is why it is added to the set only afterwards.
  demand(isSlot && isNewKey && agreeOn(['slot', 'figure_key'], block, binding), 'slot_or_duplicate_invalid');
  figureKeys.add(figureKey);

  demand(
    isSourceId(binding.source_id) && areDigests(['source_sha256', 'image_sha256', 'receipt_sha256'], binding),
    'source_invalid',
  );
  // Must come before the cast below, which takes these measures for numbers without a test.
  demand(arePositive(MEASURES, binding), 'dimensions_invalid');
  const { bytes, width, height } = binding as Record<'bytes' | 'width' | 'height', number>;
  // The file name is the digest of the picture, already checked for its form above. The address in
  // the binding is only compared with this one and never used itself.
  const uri = `${ASSET_FOLDER}${binding.image_sha256}.png`;
  demand(
    bytes <= MAX_IMAGE_BYTES && isPictureSize(width, height) && binding.public_asset_uri === uri,
    'dimensions_or_uri_invalid',
  );
  checkReceipt(block.receipt, binding);

  // Serves as the display key too; the figure key in it is unique within the contract.
  const identity = [slot, figureKey, binding.image_attachment_id, binding.image_sha256, binding.receipt_sha256].join(
    ':',
  );
  const src = sourceFigureAssetUrl(uri, base);
  return { kind, slot, figure_key: figureKey, key: identity, identity, src, width, height, alt, caption };
}

/** The receipt says where on which page of the source the picture was cut out. */
function checkReceipt(receipt: unknown, binding: BindingFields): void {
  // The key list grows by the approval only if the receipt has that field, so both shapes pass the
  // exact comparison.
  const keys: readonly NameIn<ReceiptFields>[] =
    APPROVAL in recordOf(receipt) ? [...RECEIPT_KEYS, APPROVAL] : RECEIPT_KEYS;
  demand(hasExactKeys<ReceiptFields>(receipt, keys), 'receipt_keys_invalid');
  const { schema, synthetic_fixture: synthetic, binding: receipted, pixel_evidence_mode: mode } = receipt;
  demand(
    schema === 'source-figure-pixel-receipt-v1' && synthetic === false && areDigests(RECEIPT_DIGESTS, receipt),
    'receipt_invalid',
  );
  // The receipt must repeat the binding field by field, so the receipt of one picture can't vouch
  // for another.
  demand(
    hasExactKeys<FigureBinding>(receipted, RECEIPTED_KEYS) && agreeOn(RECEIPTED_KEYS, receipted, binding),
    'receipt_binding_invalid',
  );
  // `isCutWithinPage` casts these four to numbers, so they have to be checked before it is called.
  demand(arePositive(PAGE_MEASURES, receipt), 'page_invalid');
  demand(isCutWithinPage(receipt, binding), 'crop_bounds_invalid');
  // A redrawn picture passes only with the digest of its approval.
  demand(
    mode === 'original_crop_exact' || (mode === 'approved_student_derivative' && isDigest(receipt[APPROVAL])),
    'derivative_invalid',
  );
}

function isCutWithinPage(receipt: ReceiptFields, { width, height }: BindingFields): boolean {
  const rect: unknown = receipt.rect_pixels;
  // The edges are whole pixels from 0, in the order left, top, right, bottom.
  if (!Array.isArray(rect) || rect.length !== 4 || !rect.every((edge) => isWholeFrom(edge, 0))) return false;
  const [left, top, right, bottom] = rect as [number, number, number, number];
  const page = receipt as Record<'page_1based' | 'source_page_count' | 'page_width' | 'page_height', number>;
  const isOnPage = page.page_1based <= page.source_page_count && right <= page.page_width && bottom <= page.page_height;
  // On a page of 1000 by 1400 the edges 100, 200, 500, 450 fit a picture of 400 by 250. The right
  // and bottom edges may equal the size of the page. As width and height are known to be positive,
  // a reversed or empty rectangle fails too.
  return isOnPage && right - left === width && bottom - top === height;
}
