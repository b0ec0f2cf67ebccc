import { default_w, forgetting_curve } from 'ts-fsrs';
import { DAY_MS } from '../../contract/businessDate';
import { DEFAULT_REVIEW_COUNT } from '../../app/utils/review/reviewQueue';
import { businessDay } from '../../server/clock';
import { inTransaction, openDatabase } from '../../server/database/database';
import { testWord } from '../../server/dictionary/testWord';
import { type House, openHouse } from '../../server/house';
import { newToken } from '../../server/learning/testing';
import { seededRandom } from '../../server/questions/random';
import { daysBetween } from '../../server/review/schedules';
import { readSettings } from '../../server/settings';
import { percentile, row } from './figures';

const START_MS = Date.parse('2026-01-01T04:00:00Z');
const NEW_WORDS = 30;
const FIRST_LEAVE = 91;
const LEAVE_DAYS = 21;
const DAYS = FIRST_LEAVE + LEAVE_DAYS + 14;
/** Of the words that are learned without a mistake. */
const FLAWLESS = 0.7;

/** How the days of one learner went. */
interface Course {
  /** Study days between an answer that was wrong and the next review of the word. Words still waiting count as if they came now. */
  forgotten: { day: number; waited: number }[];
  /** The same from the day a word was learned. */
  first: number[];
  /** Learned, and never reviewed by the end. */
  unmet: number;
  /** Of words that were known: how many of their intervals passed until they came again, or have passed without. */
  known: number[];
  due: number;
}

/** Months of study with the app's own settings, a round of reviews a day: how long does a word that was forgotten wait? */
export function benchForgotten(): void {
  const { forgotten, first, unmet, known, due } = study();
  const longest = (isPhase: (day: number) => boolean) =>
    Math.max(...forgotten.filter(({ day }) => isPhase(day)).map(({ waited }) => waited));
  row(
    'a forgotten word is back within',
    longest((day) => day < FIRST_LEAVE),
    'study days',
  );
  row(
    'after three weeks away',
    longest((day) => day >= FIRST_LEAVE),
    'study days',
  );
  row('the first review, median', percentile(first, 0.5), 'study days');
  row('words without a first review', unmet, '');
  row('a known word, median', percentile(known, 0.5), 'intervals');
  row('words due on day 90', due, '');
}

/** Answers are right as often as the model of memory says, by the same chance in every run. */
function study(): Course {
  let day = 0;
  const clock = { now: () => START_MS + day * DAY_MS };
  const house = openHouse(readSettings({}), clock, openDatabase(':memory:'));
  const words = Array.from({ length: NEW_WORDS * DAYS }, (_, at) =>
    testWord({ id: at + 1, headword: `語${at}`, kana: 'ご', gloss: `词${at}` }),
  );
  house.dictionary.replace(words);
  const learner = house.accounts.create('13900000001');
  const chance = seededRandom('months');

  /** The study day of the last answer to a word, and whether it was right: null for one that has only been learned. */
  const last = new Map<number, { studyDay: number; calendarDay: string; interval: number; known: boolean | null }>();
  const course: Course = { forgotten: [], first: [], unmet: 0, known: [], due: 0 };
  let studyDay = 0;
  const meet = (id: number): void => {
    const { studyDay: from, calendarDay, interval, known } = last.get(id)!;
    const waited = studyDay - from;
    if (known === false) course.forgotten.push({ day: studyDay, waited });
    else if (known === null) course.first.push(waited);
    else course.known.push(daysBetween(calendarDay, businessDay(clock)) / interval);
  };

  for (; day < DAYS; day += 1) {
    if (day >= FIRST_LEAVE && day < FIRST_LEAVE + LEAVE_DAYS) continue;
    inTransaction(house.db, () => {
      const today = businessDay(clock);
      if (day === 90) course.due = house.schedules.today(learner).due;
      for (const { entry_id, task_key } of dueWords(house, learner)) {
        meet(entry_id);
        const { day: from, stability } = house.schedules.memory(learner, entry_id);
        const known = chance() < forgetting_curve(default_w, daysBetween(from, today), stability);
        const answer = { entry_id, business_date: today };
        const result = known ? 'known' : 'unknown';
        const { next_task_key } = house.reviews.submit(learner, newToken(), { ...answer, task_key, result });
        if (next_task_key)
          house.reviews.submit(learner, newToken(), { ...answer, task_key: next_task_key, result: 'known' });
        const interval = daysBetween(today, house.schedules.find(learner, entry_id, today)!.due_day);
        last.set(entry_id, { studyDay, calendarDay: today, interval, known });
      }
      for (const { id } of words.slice(studyDay * NEW_WORDS, (studyDay + 1) * NEW_WORDS)) {
        house.schedules.begin(learner, id, chance() < FLAWLESS);
        last.set(id, { studyDay, calendarDay: today, interval: 1, known: null });
      }
    });
    studyDay += 1;
  }
  for (const [id, { known, calendarDay, interval }] of last) {
    if (known === null) course.unmet += 1;
    else if (!known || daysBetween(calendarDay, businessDay(clock)) > interval) meet(id);
  }
  house.db.close();
  return course;
}

const dueWords = ({ reviews }: House, learner: number) =>
  reviews.queue(learner, { window_days: 0, limit: DEFAULT_REVIEW_COUNT, page: 1, queue_token: '' }).list;
