/*
 * Gives the home, learning, ranking and profile pages a past to show. One helper replays a week of
 * learning through a house with a shifted clock, the other writes practice days straight into the
 * table. Both answer an empty query, because the pages read what belongs to the learner.
 */
import { businessDay } from '../../server/clock';
import { openHouse } from '../../server/house';
import { catalogueBook } from '../../server/learning/testing';
import { learnNext } from '../../server/statistics/testing';
import type { Learner } from '../kit/install';
import type { Addresses } from './address';

const DAY_MS = 86_400_000;

/** Today's first. */
const WORDS_A_DAY = [8, 34, 26, 0, 18, 30, 12];

/** A week in the N5 book, with two more books on the shelf and the guide seen. */
export async function studyForAWeek(learner: Learner): Promise<string> {
  const { house } = learner.install;
  for (const key of ['n3', 'n4', 'n5'])
    await learner.post('/workbook/join', { workbook_id: catalogueBook(house, key) });
  await learner.post('/study_setting/save', { guide_practice_goal: 1, guide_practice_mode: 1 });
  let daysAgo = WORDS_A_DAY.length;
  // A second house on the same database; only its clock differs. The clock reads daysAgo at each
  // call, so the loop below moves it without opening another house.
  const past = openHouse(house.settings, { now: () => Date.now() - daysAgo * DAY_MS }, house.db);
  // The count drops before the body runs: the first round is 6 days ago with 12 words, the last is
  // today with 8. Going from old to new keeps the days in order, and the 0 leaves a gap three days
  // ago.
  while (daysAgo-- > 0) learnNext(past, learner.id, WORDS_A_DAY[daysAgo]!);
  return '';
}

function practiseForAMonth({ id, install: { house } }: Learner): string {
  const add = house.db.prepare(
    "INSERT INTO exam_day (user_id, day, family, section_code, answered, right_count, cost_ms) VALUES (?, ?, 'jlpt', ?, ?, ?, 60000)",
  );
  // Places seven rows four days apart, from today back to 24 days ago, with the sections in turn.
  // At place 3 that is 12 days ago, vocab, 5 answered and none right.
  WORDS_A_DAY.forEach((count, at) =>
    add.run(id, businessDay(house.clock, -4 * at), at % 2 ? 'vocab' : 'grammar', count + 5, count),
  );
  return '';
}

export default {
  'pages/practice/index': studyForAWeek,
  'pages/practice/settings': studyForAWeek,
  'pages/learn/index': studyForAWeek,
  'pages/learn/today': studyForAWeek,
  'pages/learn/share-data': studyForAWeek,
  'pages/ranking/index': studyForAWeek,
  'pages/profile/data': studyForAWeek,
  'pages/profile/tasks': studyForAWeek,
  'pages/profile/practice-stats': practiseForAMonth,
} satisfies Addresses;
