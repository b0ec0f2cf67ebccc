import { businessDay } from '../../server/clock';
import { catalogueBook } from '../../server/learning/testing';
import type { Learner } from '../install';
import type { Addresses } from './address';

const WORDS_A_DAY = [12, 30, 18, 0, 26, 34, 8];

/** A week in the N5 book, with two more books on the shelf and the guide seen. */
export async function studyForAWeek(learner: Learner): Promise<string> {
  const { house } = learner.install;
  for (const key of ['n3', 'n4', 'n5'])
    await learner.post('/workbook/join', { workbook_id: catalogueBook(house, key) });
  await learner.post('/study_setting/save', { guide_practice_goal: 1, guide_practice_mode: 1 });
  const book = house.workbooks.current(learner.id)!;
  const words = [...house.workbooks.words(book.id)];
  const state = { familiarity: 3, mark_type: 'simple' };
  house.db.transaction(() => {
    WORDS_A_DAY.forEach((count, at) => {
      const day = businessDay(house.clock, at + 1 - WORDS_A_DAY.length);
      for (const entryId of words.splice(0, count)) {
        if (day === businessDay(house.clock))
          house.learnedWords.learn(learner.id, book, { entryId, state, flawless: true });
        else
          for (const kind of ['learned', 'words'] as const)
            house.studyEvents.add(learner.id, { kind, amount: 1, day, targetId: entryId, workbookId: book.id });
      }
    });
  })();
  return '';
}

export default {
  'pages/practice/index': studyForAWeek,
  'pages/practice/settings': studyForAWeek,
  'pages/learn/index': studyForAWeek,
  'pages/learn/today': studyForAWeek,
  'pages/learn/share-data': async (learner) => `${await studyForAWeek(learner)}type=learn`,
  'pages/ranking/index': studyForAWeek,
  'pages/profile/data': studyForAWeek,
  'pages/profile/tasks': studyForAWeek,
  'pages/profile/practice-stats': ({ id, install: { house } }) => {
    const add = house.db.prepare(
      "INSERT INTO exam_day (user_id, day, family, section_code, answered, right_count, cost_ms) VALUES (?, ?, 'jlpt', ?, ?, ?, 60000)",
    );
    WORDS_A_DAY.forEach((count, at) =>
      add.run(id, businessDay(house.clock, -4 * at), at % 2 ? 'vocab' : 'grammar', count + 5, count),
    );
    return '';
  },
} satisfies Addresses;
