/*
 * Feeds question records to the readers of printed option labels and of source figures and checks
 * which status or label comes out. The label cases start from one valid snapshot and lay small
 * changes over it or over the question around it, so a rejected case shows which difference
 * mattered. The figure cases build their item from the status, execution and item id in a table
 * row.
 */
import { describe, expect, it } from 'vitest';
import { normalizeQuestionExplanation } from '../explanation/questionExplanation';
import { originalOptionLabel, readOptionLabelFields } from './optionLabels';
import { readSourceFigureFields } from './sourceFigureFields';
import { ids, options, owner, sealed } from './testing';

const keys = options.map(({ key }) => key);

describe('printed option labels', () => {
  // Pairs the option keys with the printed characters by position: 'CADB' puts C on option A, A on
  // B, D on C and B on D.
  const labelsOf = (printed: string) => keys.map((key, index) => ({ key, label: printed[index] }));
  const snapshot = {
    ...sealed('source-option-labels'),
    schema: 'original-option-label-snapshot-v2-alpha',
    labels: labelsOf('CADB'),
  };
  // Spread over the snapshot, this replaces only schema and labels, so owner and digests stay
  // valid.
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
    // Option A was printed as C. On the next line the asking owner names item 5 while the snapshot
    // names item 4, so the app's own A comes back.
    expect(originalOptionLabel('A', 0, snapshot, owner, options)).toBe('C');
    expect(originalOptionLabel('A', 0, snapshot, { ...owner, item_id: 5 }, options)).toBe('A');
  });

  it.each([
    ['12', 'C'],
    ['0', 'C'],
    ['13', ''],
  ])('name the right answer in an explanation of paper %s as %j', (paperId, label) => {
    // The explanation and the request carry the same paper id, so in the '13' case it is the
    // snapshot's owner, paper 12, that disagrees.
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

it.each([
  ['ready', {}, true, 4, 'ready'],
  ['ready', {}, false, 4, 'invalid'],
  ['ready', {}, true, 5, 'invalid'],
  ['pending', null, false, 4, 'pending'],
  ['pending', {}, true, 4, 'invalid'],
])('%s figures with execution %j (allowed: %s) on item %i are %s', (status, execution, allowed, itemId, read) => {
  // The figures and their owner name item 4 in every row, so item 5 fails on ownership alone.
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
