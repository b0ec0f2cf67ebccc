import { examTypeOf } from '../../../contract/exam/examTypes';
import type { PrintedAnalysis, PrintedLabels } from '../../../contract/exam/snapshots';
import type { Question } from '../bank/question';

/**
 * The app shows printed labels, underlined analyses and figures only with a record that pins them to one revision of one item and names
 * their source. Our papers were printed nowhere else: the source is the file they are written in, and it is its own receipt and ledger.
 */

const ORIGIN = 'approved_original_source';

const entities: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&apos;',
};

export const escapeExamText = (text: string): string => text.replace(/[&<>"']/g, (character) => entities[character]!);

export const sourceIdOf = (digest: string): string => `src-${digest.slice(0, 20)}`;

/** Revisions are only ever compared for equality, so the beginning of a digest serves as one. */
const revisionOf = (digest: string): number => parseInt(digest.slice(0, 8), 16);

export const pinOf = ({ paper, set, item, digest }: Question) => ({
  paper_id: paper.id,
  set_id: set.id,
  item_id: item.id,
  paper_revision: revisionOf(paper.source_sha256),
  set_revision: revisionOf(digest),
});

const ownerOf = (question: Question) => ({
  section_id: question.section.id,
  ...pinOf(question),
  option_keys: question.item.options.map(({ key }) => key),
  content_sha256: question.digest,
});

const provenanceOf = ({ paper: { source_sha256: digest } }: Question) => ({
  origin: ORIGIN,
  source_id: sourceIdOf(digest),
  source_sha256: digest,
  source_receipt_sha256: digest,
  ledger_payload_sha256: digest,
  ledger_provenance_sha256: digest,
});

/** The options of JLPT listening are numbered, as the recording calls them. */
export const hasNumberedOptions = ({ paper, section }: Question): boolean =>
  section.code === 'listening' && examTypeOf(paper.exam_type_id).family === 'jlpt';

export function optionLabelFields(question: Question): Partial<PrintedLabels> {
  const { paper, item } = question;
  if (!hasNumberedOptions(question)) return {};
  const owner = ownerOf(question);
  return {
    original_option_label_status: 'valid',
    original_option_label_owner: owner,
    original_option_labels: {
      schema: 'original-option-label-snapshot-v1',
      owner,
      labels: item.options.map(({ key }, index) => ({ key, label: String(index + 1) })),
      resource_key: `source-option-labels:paper:${paper.id}`,
      ...provenanceOf(question),
    },
  };
}

export function analysisHtmlOf({ item }: Question): string {
  const characters = [...item.analysis];
  const between = (start: number, end?: number): string => escapeExamText(characters.slice(start, end).join(''));
  let html = '';
  let cursor = 0;
  for (const { start, end } of item.analysis_underlines) {
    html += `${between(cursor, start)}<u>${between(start, end)}</u>`;
    cursor = end;
  }
  return `<p>${html}${between(cursor)}</p>`.replaceAll('\n', '<br>');
}

/** An analysis with underlined words; one without needs no snapshot. */
export function sourceAnalysisFields(question: Question): Partial<PrintedAnalysis> {
  const { paper, item } = question;
  if (item.analysis_underlines.length === 0) return {};
  const owner = ownerOf(question);
  const digest = paper.source_sha256;
  return {
    source_analysis_status: 'valid',
    source_analysis_owner: owner,
    source_analysis_rich: {
      schema: 'original-analysis-rich-snapshot-v1',
      owner,
      resource_key: `source-analysis-rich:paper:${paper.id}`,
      ...provenanceOf(question),
      content: {
        role: 'original_printed_explanation',
        source_body: item.analysis,
        prefix: '',
        source_ranges: item.analysis_underlines,
        analysis_ranges: item.analysis_underlines,
        analysis_html: analysisHtmlOf(question),
        source_evidence: {
          source_id: sourceIdOf(digest),
          source_pdf_sha256: digest,
          source_page: 1,
          source_sidecar_sha256: digest,
          source_review_sha256: digest,
        },
        source_ranges_coordinate_space: 'source_body_unicode_codepoints',
        analysis_ranges_coordinate_space: 'prefixed_analysis_unicode_codepoints',
      },
    },
  };
}
