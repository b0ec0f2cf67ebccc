/*
 * Checks that shortening the list for the address never costs the opened question.
 */
import { expect, it } from 'vitest';
import { errorAnalysisUrl, type WrongRecord } from './wrongRecords';

it('carries the opened question to the analysis, also from the end of a list that is too long for an address', () => {
  const listed = Array.from({ length: 250 }, (_, index) => ({ question_item_id: 1000 + index, questionNo: index + 1 }));
  const opened = { session_id: 1, title: '', source: 'jlpt', wrong_context: '', paper_key: '' };
  // The last row has id 1249. Put before the list, it leads the 200 ids that are kept, and 1000
  // follows.
  const url = errorAnalysisUrl(listed.at(-1) as WrongRecord, listed as WrongRecord[], opened);
  const carried = new URLSearchParams(url.split('?')[1]).get('wrong_item_ids')!.split(',');
  expect([carried.length, carried[0], carried[1]]).toEqual([200, '1249', '1000']);
});
