/*
 * Decides whether the printed explanation of a question may be shown with its underlines, and
 * gives the HTML for it. `validateSourceAnalysisSnapshot` compares status, owner and options with
 * the question, then `verifiedHtml` checks the snapshot and has `htmlOfRanges` build the HTML anew
 * from the text and its ranges. The stored HTML serves for comparison: a single differing
 * character makes the result `invalid`. Nothing is repaired or shown in part; a failed check is
 * `null` inside and an empty string outside.
 */
import type { TextRange } from '../../../../contract/exam/paper';
import type { ScoredQuestion } from '../../../../contract/exam/results';
import type { SourceAnalysisSnapshot } from '../../../../contract/exam/snapshots';
import { type FieldsOf, listOf, recordOf } from '../../../utils/records/fields';
import { isWholeFrom } from '../../../utils/records/numbers';
import { hasField } from '../../../utils/exam/questions/itemFields';
import { escapeHtml } from '../../../utils/exam/richText/htmlTags';
import { examHtmlToText, sanitizeExamHtml } from '../../../utils/exam/richText/sanitizeExamHtml';
import {
  hasExactKeys,
  isDigest,
  isSnapshot,
  keysOfOptions,
  sameJson,
  type SnapshotOwner,
  type SnapshotStatus,
} from '../../../utils/exam/snapshots/snapshotOwner';

export interface SourceAnalysisCheck {
  sourceAnalysisStatus: SnapshotStatus;
  /** Empty unless valid. */
  sourceAnalysisHtml: string;
}

type Content = SourceAnalysisSnapshot['content'];
type Evidence = Content['source_evidence'];

const CONTENT_KEYS: readonly (keyof Content)[] = [
  'role',
  'source_body',
  'prefix',
  'source_ranges',
  'analysis_ranges',
  'analysis_html',
  'source_evidence',
  'source_ranges_coordinate_space',
  'analysis_ranges_coordinate_space',
];
const EVIDENCE_KEYS: readonly (keyof Evidence)[] = [
  'source_id',
  'source_pdf_sha256',
  'source_page',
  'source_sidecar_sha256',
  'source_review_sha256',
];

/**
 * The spelling of the entities matters, since the result is compared character by character with
 * the stored HTML.
 */
const escaped = (text: string): string => escapeHtml(text).replaceAll('"', '&quot;').replaceAll("'", '&apos;');

/**
 * The id and the first hash must equal those of the snapshot itself. The other two hashes have no
 * counterpart here, so only their form is checked.
 */
const isEvidenceOf = (snapshot: FieldsOf<SourceAnalysisSnapshot>, evidence: unknown): boolean =>
  hasExactKeys<Evidence>(evidence, EVIDENCE_KEYS) &&
  evidence.source_id === snapshot.source_id &&
  evidence.source_pdf_sha256 === snapshot.source_sha256 &&
  isWholeFrom(evidence.source_page, 1) &&
  isDigest(evidence.source_sidecar_sha256) &&
  isDigest(evidence.source_review_sha256);

/** The HTML that follows from the ranges, which count code points; `null` when they do not fit the text or each other. */
function htmlOfRanges(prefix: string, body: string, content: FieldsOf<Content>): string | null {
  const ranges = listOf(content.source_ranges);
  const shiftedRanges = listOf(content.analysis_ranges);
  // The two lists are paired by index, so they must be equally long. An explanation without any
  // underline is refused as well.
  if (ranges.length === 0 || ranges.length !== shiftedRanges.length) return null;

  // Spreading a string splits it by code points, whereas `slice` on the string itself would count
  // UTF-16 units and cut 𠮷 in two.
  const letters = [...body];
  const shift = [...prefix].length;
  const cut = (start: number, end?: number) => letters.slice(start, end).join('');
  let html = escaped(prefix);
  let position = 0;
  for (const [index, range] of ranges.entries()) {
    if (!hasExactKeys<TextRange>(range, ['start', 'end', 'text'])) return null;
    const { start, end, text } = range;
    // Starting from `position` keeps the ranges in order and apart: after 2–3 the next may begin
    // at 3 but not at 2. Each covers at least one letter and ends within the text.
    if (!isWholeFrom(start, position) || !isWholeFrom(end, start + 1) || end > letters.length) return null;
    if (text !== cut(start, end)) return null;
    // The same range must be given a second time, counted from the start of the prefix: with a
    // prefix of 8 code points, 2–3 has to appear as 10–11.
    if (!sameJson(shiftedRanges[index], { start: start + shift, end: end + shift, text })) return null;
    html += `${escaped(cut(position, start))}<u>${escaped(cut(start, end))}</u>`;
    position = end;
  }
  // The letters after the last range are added here. Line breaks become tags only after the
  // escaping, which would otherwise turn `<br>` into visible text.
  return `<p>${(html + escaped(cut(position))).replaceAll('\n', '<br>')}</p>`;
}

function verifiedHtml(snapshot: unknown, owner: FieldsOf<SnapshotOwner>, analysis: unknown): string | null {
  if (!isSnapshot<SourceAnalysisSnapshot>(snapshot, 'content', 'source-analysis-rich')) return null;
  if (snapshot.schema !== 'original-analysis-rich-snapshot-v1' || !sameJson(snapshot.owner, owner)) return null;
  const keys = snapshot.owner.option_keys;
  // Keys must differ from one another: A, B, B makes a set of two out of three keys and is
  // refused.
  if (keys.some((key) => typeof key !== 'string') || new Set(keys).size !== keys.length) return null;

  const { content } = snapshot;
  if (!hasExactKeys<Content>(content, CONTENT_KEYS)) return null;
  const { prefix, source_body: body } = content;
  // The prefix is either empty or exactly this heading with its line break. When it is empty the
  // shift is 0, and both lists of ranges must be the same.
  if (typeof body !== 'string' || body.includes('\0') || (prefix !== '' && prefix !== '【原资料解析】\n')) return null;
  // The plain analysis of the question has to be the prefix followed by the body, so the rich text
  // cannot say anything that the plain one does not.
  const described =
    analysis === prefix + body &&
    content.role === 'original_printed_explanation' &&
    content.source_ranges_coordinate_space === 'source_body_unicode_codepoints' &&
    content.analysis_ranges_coordinate_space === 'prefixed_analysis_unicode_codepoints' &&
    isEvidenceOf(snapshot, content.source_evidence);

  // Everything but <p>, <br> and <u> is escaped in it, so the sanitiser finds nothing to refuse.
  const html = described ? htmlOfRanges(prefix, body, content) : null;
  if (html === null || html !== content.analysis_html) return null;
  // Reading the text back out of the HTML must give the analysis again, line breaks included.
  return sanitizeExamHtml(html) === html && examHtmlToText(html) === analysis ? html : null;
}

/** The paper's own explanation with its underlines, if it was made for this very item of paper `paperId`. */
export function validateSourceAnalysisSnapshot(question: unknown, paperId: number): SourceAnalysisCheck {
  const item = recordOf<ScoredQuestion>(question);
  const absent = { sourceAnalysisStatus: 'absent', sourceAnalysisHtml: '' } as const;
  const invalid = { sourceAnalysisStatus: 'invalid', sourceAnalysisHtml: '' } as const;
  // `absent` lets the caller fall back on the plain analysis, while `invalid` does not. One of the
  // two fields is enough to make the question subject to the checks below.
  if (!hasField(item, 'source_analysis_rich') && !hasField(item, 'source_analysis_status')) return absent;

  const { options, source_analysis_rich: snapshot } = item;
  const owner = recordOf<SnapshotOwner>(item.source_analysis_owner);
  // Ties the snapshot to this item, this paper and these option keys, so that one copied from
  // another question is refused before its content is looked at.
  const vouchedFor =
    item.source_analysis_status === 'valid' &&
    owner.paper_id === paperId &&
    owner.item_id === item.question_item_id &&
    Array.isArray(options) &&
    sameJson(keysOfOptions(options), owner.option_keys);
  if (!vouchedFor) return invalid;
  // Comes after the check above on purpose: a status of `valid` without a snapshot is `absent`,
  // but any other status is `invalid` even when there is no snapshot.
  if (snapshot === undefined) return absent;

  const html = verifiedHtml(snapshot, owner, item.analysis);
  return html === null ? invalid : { sourceAnalysisStatus: 'valid', sourceAnalysisHtml: html };
}
