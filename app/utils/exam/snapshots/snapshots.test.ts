import { describe, expect, it } from 'vitest';
import { normalizeQuestionExplanation } from '../explanation/questionExplanation';
import { originalOptionLabel, readOptionLabelFields } from './optionLabels';
import { validateSourceAnalysisSnapshot } from '../../../pages/exam/analysis/sourceAnalysis';
import { readSourceFigureFields } from './sourceFigureFields';

const digest = 'a'.repeat(64);
const keys = ['A', 'B', 'C', 'D'];
const options = keys.map((key) => ({ key }));
const ids = { paper_id: 12, section_id: 2, set_id: 3, item_id: 4 };
const owner = { ...ids, paper_revision: 0, set_revision: 1, option_keys: keys, content_sha256: digest };
const sealed = (resource: string) => ({
  origin: 'approved_original_source',
  owner,
  resource_key: `${resource}:paper:12`,
  source_id: `src-${'b'.repeat(20)}`,
  source_sha256: digest,
  source_receipt_sha256: digest,
  ledger_payload_sha256: digest,
  ledger_provenance_sha256: digest,
});

describe('printed option labels', () => {
  const labelsOf = (printed: string) => keys.map((key, index) => ({ key, label: printed[index] }));
  const snapshot = {
    ...sealed('source-option-labels'),
    schema: 'original-option-label-snapshot-v2-alpha',
    labels: labelsOf('CADB'),
  };
  const numbered = { schema: 'original-option-label-snapshot-v1', labels: labelsOf('1234') };
  const item = (snapshotChange: object, itemChange: object) => ({
    question_item_id: 4,
    section_id: 2,
    set_material: { set_id: 3 },
    section_code: 'reading',
    interaction_type: 'choice_single',
    options,
    original_option_label_status: 'valid',
    original_option_labels: { ...snapshot, ...snapshotChange },
    original_option_label_owner: owner,
    ...itemChange,
  });

  it.each([
    ['letters in reading', {}, {}, 'valid'],
    ['numbers in listening', numbered, { section_code: 'listening' }, 'valid'],
    ['numbers in reading', numbered, {}, 'invalid'],
    ['numbers out of order', { ...numbered, labels: labelsOf('2134') }, { section_code: 'listening' }, 'invalid'],
    ['another revision', { owner: { ...owner, set_revision: 2 } }, {}, 'invalid'],
    ['an id as text', { owner: { ...owner, paper_id: '12' } }, {}, 'invalid'],
    ['a further field', { note: '' }, {}, 'invalid'],
    ['another item', {}, { question_item_id: 5 }, 'invalid'],
    ['other options', {}, { options: options.slice(1) }, 'invalid'],
  ])('with %s are judged for what they are', (_, snapshotChange, itemChange, status) =>
    expect(readOptionLabelFields(item(snapshotChange, itemChange)).original_option_label_status).toBe(status),
  );

  it('stand before the options, and the app’s letters where they cannot be trusted', () => {
    expect(originalOptionLabel('A', 0, snapshot, owner, options)).toBe('C');
    expect(originalOptionLabel('A', 0, snapshot, { ...owner, item_id: 5 }, options)).toBe('A');
  });

  it.each([
    ['12', 'C'],
    ['0', 'C'],
    ['13', ''],
  ])('name the right answer in an explanation of paper %s as %j', (paperId, label) => {
    const identity = {
      session_id: 1,
      question_item_id: 4,
      paper_id: paperId,
      question_no: 1,
      source: 'jlpt',
      locked: false,
    };
    const data = { ...identity, answer: item({}, { correct_answer: 'A' }) };
    const { answer } = normalizeQuestionExplanation(data, { sessionId: '1', itemId: '4', paperId, questionNo: 1 });
    expect(answer?.correctAnswer).toBe(label);
  });
});

describe('a printed explanation', () => {
  const html = '<p>【原资料解析】<br>𠮷&amp;<u>猫</u>。</p>';
  const item = (change: object) => {
    const snapshot = sealed('source-analysis-rich');
    const content = {
      role: 'original_printed_explanation',
      source_body: '𠮷&猫。',
      prefix: '【原资料解析】\n',
      source_ranges: [{ start: 2, end: 3, text: '猫' }],
      analysis_ranges: [{ start: 10, end: 11, text: '猫' }],
      analysis_html: html,
      source_evidence: {
        source_id: snapshot.source_id,
        source_pdf_sha256: digest,
        source_page: 1,
        source_sidecar_sha256: digest,
        source_review_sha256: digest,
      },
      source_ranges_coordinate_space: 'source_body_unicode_codepoints',
      analysis_ranges_coordinate_space: 'prefixed_analysis_unicode_codepoints',
      ...change,
    };
    return {
      question_item_id: 4,
      options,
      analysis: '【原资料解析】\n𠮷&猫。',
      source_analysis_status: 'valid',
      source_analysis_owner: owner,
      source_analysis_rich: { ...snapshot, schema: 'original-analysis-rich-snapshot-v1', content },
    };
  };

  it('is shown with its underlines, counted in code points', () =>
    expect(validateSourceAnalysisSnapshot(item({}), 12)).toEqual({
      sourceAnalysisStatus: 'valid',
      sourceAnalysisHtml: html,
    }));

  it.each([
    [{}, 13],
    [{ analysis_html: html.replace('。', '！') }, 12],
    [{ source_ranges: [{ start: 3, end: 4, text: '猫' }] }, 12],
    [{ analysis_ranges: [{ start: 2, end: 3, text: '猫' }] }, 12],
    [{ source_evidence: {} }, 12],
  ])('is withheld with %j on paper %i', (change, paperId) =>
    expect(validateSourceAnalysisSnapshot(item(change), paperId)).toEqual({
      sourceAnalysisStatus: 'invalid',
      sourceAnalysisHtml: '',
    }),
  );
});

it.each([
  ['ready', {}, true, 4, 'ready'],
  ['ready', {}, false, 4, 'invalid'],
  ['ready', {}, true, 5, 'invalid'],
  ['pending', null, false, 4, 'pending'],
  ['pending', {}, true, 4, 'invalid'],
])('%s figures with execution %j (allowed: %s) on item %i are %s', (status, execution, allowed, itemId, read) => {
  const item = {
    question_item_id: itemId,
    set_id: 3,
    source_figure_status: status,
    source_figures: { ...ids, synthetic_fixture: false, execution_allowed: false },
    source_figure_owner: ids,
    source_figure_execution: execution,
  };
  expect(readSourceFigureFields(item, allowed).source_figure_status).toBe(read);
});
