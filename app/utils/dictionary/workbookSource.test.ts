/*
 * Checks that a wordbook's records come out trimmed, and only when the status, the entry and the
 * wordbook all fit.
 */
import { expect, it } from 'vitest';
import { buildWorkbookSourceRecords } from './workbookSource';

/**
 * Fits entry 42 and wordbook 7 unless `source` overrides a field; just the first of its records
 * has any text.
 */
const detail = (source: object = {}) => ({
  entry: { id: 42 },
  source_content: {
    status: 'available',
    workbook_id: '7',
    records: [{ gloss: ' 吃 ', example: 5 }, { gloss: ' ' }, [], null],
    ...source,
  },
});

it('shows what the wordbook says of its own word, and nothing of another', () => {
  expect(buildWorkbookSourceRecords(detail(), 7, '42')).toEqual([
    { gloss: '吃', englishGloss: '', example: '', exampleTranslation: '' },
  ]);
  expect(buildWorkbookSourceRecords(detail(), 7, 43)).toEqual([]);
  expect(buildWorkbookSourceRecords(detail(), 8, 42)).toEqual([]);
  // Two ids of 0 are equal, yet name no wordbook.
  expect(buildWorkbookSourceRecords(detail({ workbook_id: 0 }), 0, 42)).toEqual([]);
  expect(buildWorkbookSourceRecords(detail({ status: 'pending' }), 7, 42)).toEqual([]);
});
