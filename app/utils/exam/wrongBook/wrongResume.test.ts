/*
 * Runs the stored positions and browse lists against the storage of a fake phone, then checks the
 * decoding of page parameters. Each test makes its own storage, so nothing carries over.
 */
import { describe, expect, it } from 'vitest';
import { createFakePhone } from '../../../../platform/fake/fakePlatform';
import {
  clearWrongResume,
  decodeTitleParam,
  parseIdListParam,
  readWrongBrowseContext,
  readWrongResume,
  writeWrongBrowseContext,
  writeWrongResume,
  wrongResumeContextKey,
} from './wrongResume';

const newStorage = () => createFakePhone().platform.storage;
const records = [3, 5, 9, 12].map((qn) => ({ qn, question_item_id: qn + 100, session_id: 8 }));

describe('a place in the error book', () => {
  it('is kept for each learner and list, field by field, for the newest 60 lists', () => {
    const storage = newStorage();
    const key = wrongResumeContextKey({ paperId: '12', sessionId: 99 });
    expect([key, wrongResumeContextKey({ tab: 'special' })]).toEqual(['section:paper:12', 'special:title:unknown:all']);
    writeWrongResume(storage, 7, key, { questionNo: 5, scrollTop: 80.6 });
    // The undefined number must not wipe out the 5 written before, while 80.6 comes back rounded
    // to 81.
    writeWrongResume(storage, 7, key, { sourcePage: 'analysis', questionNo: undefined });
    expect(readWrongResume(storage, 7, key)).toMatchObject({ questionNo: 5, scrollTop: 81, sourcePage: 'analysis' });
    expect([readWrongResume(storage, 8, key), writeWrongResume(storage, 0, key, {})]).toEqual([null, null]);

    // With the first key this makes 61 entries, one too many. 'list 1' has the lowest time and
    // drops out; 'list 3' goes by the explicit clearing.
    for (let list = 1; list <= 60; list += 1) writeWrongResume(storage, 7, `list ${list}`, { updatedAt: list });
    clearWrongResume(storage, 7, 'list 3');
    const kept = [key, 'list 1', 'list 2', 'list 3'].map((name) => readWrongResume(storage, 7, name) !== null);
    expect(kept).toEqual([true, false, true, false]);
  });

  it('hands the shown rows to the analysis', () => {
    const storage = newStorage();
    // The added row has neither an item id nor a question number, so it is left out of the
    // entries.
    const key = writeWrongBrowseContext(storage, 7, { paperKey: 'section:paper:12', entries: [...records, { id: 4 }] });
    const context = readWrongBrowseContext(storage, 7, key);
    expect(context?.entries.map(({ questionNo }) => questionNo)).toEqual([3, 5, 9, 12]);
    expect(context?.sessionIds).toEqual([8]);
    // '%252C' becomes a comma only after two rounds of decoding.
    expect(parseIdListParam('3%252C4,3,0,-1,2.5')).toEqual([3, 4]);
    expect(['A%26amp%3BB', '%&lt;'].map(decodeTitleParam)).toEqual(['A&B', '%<']);
  });
});
