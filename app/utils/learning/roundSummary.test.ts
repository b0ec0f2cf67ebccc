/*
 * Checks which rounds are accepted, how their accuracy is rounded, and how long a saved one can be
 * read.
 */
import { expect, it } from 'vitest';
import { newPhone } from '../../testing/openPage';
import { advanceLoginEpoch, getLoginEpoch } from '../login/loginEpoch';
import { normalizeRoundSummary, readRoundSummary, saveRoundSummary } from './roundSummary';

/**
 * Valid as it stands, with 3 of 5 words correct, or 60 %. Each case below changes only the fields
 * it names.
 */
const round = { mode: 'classic', wordCount: 3, totalCount: 5, correctCount: 3 };

it.each([
  [{}, 60],
  [{ questionTotal: 8, questionCorrect: 7 }, 88],
  [{ questionTotal: 0, questionCorrect: 0, durationSec: 90 }, 60],
  [{ wordCount: 40, totalCount: 40, correctCount: 23 }, 58],
])('counts the accuracy of a round with %j as %i %%', (more, accuracy) => {
  expect(normalizeRoundSummary({ ...round, ...more })?.accuracy).toBe(accuracy);
});

// 'toString' would pass a check that also looks at inherited properties.
it.each([
  { mode: 'review' },
  { mode: 'toString' },
  { wordCount: 0 },
  { wordCount: 6 },
  { wordCount: '3' },
  { wordCount: 2.5 },
  { correctCount: 4 },
  { questionTotal: 8 },
  { questionTotal: 3, questionCorrect: 4 },
  { durationSec: -1 },
])('refuses a round with %j', (wrong) => {
  expect(normalizeRoundSummary({ ...round, ...wrong })).toBeNull();
});

it('keeps the last sixteen rounds of a login', () => {
  const { storage } = newPhone().platform;
  // One more than the store holds, so just the first is gone.
  const ids = Array.from({ length: 17 }, () => saveRoundSummary(storage, round));
  expect(new Set(ids).size).toBe(17);
  expect(ids.map((id) => readRoundSummary(storage, id) !== null)).toEqual([false, ...Array<boolean>(16).fill(true)]);
  expect(ids[0]).toMatch(/^round(_\d+){4}_[0-9a-z]+$/);

  // Taken before the login changes: a round begun under the old login can be neither read nor
  // saved afterwards. Without a token nothing is saved at all.
  const epoch = getLoginEpoch(storage);
  advanceLoginEpoch();
  expect(readRoundSummary(storage, ids[16])).toBeNull();
  expect(saveRoundSummary(storage, round, epoch)).toBeNull();
  storage.remove('token');
  expect(saveRoundSummary(storage, round)).toBeNull();
});
