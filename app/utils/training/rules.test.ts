/*
 * Checks the rules that training lists, book reading, dictation options and stored review records
 * must keep. Most cases sit in tables: each row gives an input or a damage, and one shared body
 * runs it. The book tests need no network, as a small endpoint built in the test serves the pages.
 */
import { describe, expect, test } from 'vitest';
import type { Endpoint } from '../../api/request/endpoints';
import { hopelessReason } from './results/pendingRecord';
import { newReviewRecord, type TrainingReviewPendingRecord } from './results/reviewRecord';
import { buildOptions } from './round/meaningOptions';
import { readWholeWorkbook } from './sources/bookPages';
import { normalizeTrainingRows, toTrainingWord, wordKey } from './trainingWord';

test('a list holds each entry once, every word without one, and nothing that was withdrawn', () => {
  const words = normalizeTrainingRows([
    { id: 90, entry_id: 1, headword: '猫' },
    { id: 1, headword: 'ねこ' },
    { id: 91, entry_id: 0, entry_headword: '犬', entry_kana: 'いぬ' },
    { id: 92, entry_id: 0, entry_kana: 'とり' },
    { id: 2, entry_status: 'hidden' },
    null,
  ]);
  // Row 90 counts as entry 1, so the next row, whose own id is 1, falls out as its duplicate.
  // Where there is no headword the kana stands in, hence とり|とり.
  expect(words.map(wordKey)).toEqual(['1', '犬|いぬ', 'とり|とり']);
});

describe('reading a book', () => {
  const upTo = (count: number): number[] => [...Array(count).keys()];
  const bookOf =
    (total: number, changes: Record<number, object> = {}): Endpoint =>
    async (asked) => {
      const { page, page_size: size } = asked as { page: number; page_size: number };
      // With 120 rows, page 3 is the slice from 100 to 150, which holds the last 20.
      const list = upTo(total).slice((page - 1) * size, page * size);
      // The changes are spread last, so they replace the list or total of that one page and leave
      // the others whole.
      return { code: 1, msg: '', data: { list, total, ...changes[page] } };
    };

  test.each([0, 50, 120, 301])('gives all %i rows in their order', async (total) => {
    expect(await readWholeWorkbook(bookOf(total), '1')).toEqual(upTo(total));
  });

  // Of 120 rows, page 1 must bring 50 and page 3 must bring 20; one row in place of 50, or 19 in
  // place of 20, has to fail.
  test.each([
    [{ 1: { total: 'many' } }, 'training_workbook_invalid_page'],
    [{ 1: { list: [0] } }, 'training_workbook_incomplete_page'],
    [{ 2: { total: 121 } }, 'training_workbook_changed'],
    [{ 3: { list: upTo(19) } }, 'training_workbook_changed'],
  ])('fails as a whole when a page is %j', async (changes, code) => {
    await expect(readWholeWorkbook(bookOf(120, changes), '1')).rejects.toThrow(code);
  });
});

describe('the options of a dictation', () => {
  const wordsOf = (text: string) =>
    text.split(',').map((pair) => toTrainingWord({ kana: pair.split('=')[0], cn: pair.split('=')[1] }));
  // Takes the options of the first word only; sorting them makes the check independent of the
  // order in which they are offered.
  const offered = (own: string, others = '') =>
    buildOptions(wordsOf(own), wordsOf(own), others ? wordsOf(others) : [])[0]!.sort();

  // In the third case "ab" and "a b" count as one meaning. In the last, はし also means b, and ハシ in
  // the other list means c, so only a and d remain.
  test.each([
    ['come from the own list while it has enough', 'あ=a,い=b,う=c,え=d', 'お=e,か=f', 'abcd'],
    ['come from all lists where it has not', 'あ=a,い=b', 'う=c,え=d', 'abcd'],
    ['hold no meaning twice', 'あ=ab,い=a b,う=c,え=c', '', 'abc'],
    ['hold nothing that a word of the same sound means', 'はし=a,はし=b,ふち=c,う=d', 'ハシ=c', 'ad'],
  ])('%s', (_name, own, others, expected) => expect(offered(own, others).join('')).toBe(expected));
});

test.each<[string, (record: TrainingReviewPendingRecord) => unknown, string | null]>([
  ['is whole', () => {}, null],
  ['counts a confirmation that it lacks', (record) => (record.cursor = 1), 'stale'],
  ['holds a word twice', (record) => (record.items[1]!.entry_id = 1), 'stale'],
  ['holds a token twice', (record) => (record.items[1]!.client_token = record.items[0]!.client_token), 'stale'],
  ['holds something that is no judgement', (record) => Object.assign(record, { items: [null] }), 'stale'],
  ['confirms another word', (record) => Object.assign(record, { cursor: 1, acks: [{ ...record.items[1] }] }), 'stale'],
])('a stored review record that %s', (_name, damage, reason) => {
  const task = { task_key: 'key', business_date: '2026-03-05', task_kind: 'scheduled_review', engine: 'v1' };
  const judgements = [1, 2].map((id) => ({ task: { ...task, entry_id: id }, isKnown: true }));
  const record = newReviewRecord('key', judgements);
  // The damage works on the record in place; what the function returns is ignored.
  damage(record);
  expect(hopelessReason(record)).toBe(reason);
});
