import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { DAY_SECONDS, dayAfter } from '../../contract/businessDate';
import { businessDay, type Clock } from '../clock';
import { inBulk, inTransaction, type Db } from '../database/database';
import { frameNamed } from '../frames/catalog';
import type { Frames } from '../frames/frames';
import { projectFolder } from '../settings';
import type { DaySum, StudyEvents } from '../study/studyEvents';
import { chance, pastPractice, type DayOfPractice, type StudyFigures, zealOn } from './practice';

/** Someone of `content/people.json`. The editors have no study figures. */
interface Person extends Partial<StudyFigures> {
  id: number;
  nickname: string;
  bio: string;
  goal?: string;
  gender?: number;
  joinedDaysAgo: number;
  official?: boolean;
  /** The name of the avatar frame that they wear. */
  frame?: string;
}

interface SampleLearner {
  user_id: number;
  person_id: number;
  practised_until: string;
  words_a_day: number;
  points_a_day: number;
  minutes_a_day: number;
  active_percent: number;
}

export const readPeople = (): Person[] =>
  JSON.parse(readFileSync(join(projectFolder, 'content/people.json'), 'utf8')) as Person[];

/** The learners whom a fresh install begins with, so that its boards are no empty rooms. Nobody can log in as one of them. */
export class SampleLearners {
  #upToDate = '';

  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly events: StudyEvents,
    private readonly frames: Frames,
  ) {}

  /** Adds the people who are not here yet, with all that they learned so far. The others take their present names: in early installs these lack "示例·". */
  settle(people: Person[]): void {
    const rename = this.db.prepare(
      'UPDATE user SET nickname = ? WHERE id = (SELECT user_id FROM sample_learner WHERE person_id = ?)',
    );
    inBulk(this.db, () => {
      for (const person of people) if (rename.run(person.nickname, person.id).changes === 0) this.#add(person);
    });
    this.#upToDate = '';
  }

  has(userId: number): boolean {
    return this.db.prepare('SELECT 1 FROM sample_learner WHERE user_id = ?').get(userId) !== undefined;
  }

  /** Writes what they learned on the days since the last time, today included. Cheap when the day is still the same. */
  keepUp(): void {
    const today = businessDay(this.clock);
    if (today <= this.#upToDate) return;
    inTransaction(this.db, () => {
      const learners = this.db.prepare<unknown[], SampleLearner>(
        'SELECT * FROM sample_learner WHERE practised_until < ?',
      );
      for (const learner of learners.all(today)) this.#practise(learner, today);
      this.db.prepare('UPDATE sample_learner SET practised_until = ? WHERE practised_until < ?').run(today, today);
    });
    this.#upToDate = today;
  }

  #add(person: Person): void {
    const joined = Math.floor(this.clock.now() / 1000) - person.joinedDaysAgo * DAY_SECONDS;
    const userId = Number(
      this.db
        .prepare(
          `INSERT INTO user (nickname, bio, learning_goal, gender, createtime, updatetime) VALUES (?, ?, ?, ?, ?, ?)`,
        )
        .run(person.nickname, person.bio, person.goal ?? '', person.gender ?? 0, joined, joined).lastInsertRowid,
    );
    if (person.frame) {
      this.frames.grant(userId, person.frame);
      this.frames.equip(userId, frameNamed(person.frame));
    }
    const { days = 0, streak = 0, words = 0, minutes = 0, points = 0, joinedDaysAgo } = person;
    const average = (total: number): number => Math.round(total / Math.max(days, 1));
    this.db
      .prepare('INSERT INTO sample_learner VALUES (?, ?, ?, ?, ?, ?, ?)')
      .run(
        userId,
        person.id,
        businessDay(this.clock, -1),
        average(words),
        average(points),
        average(minutes),
        Math.round((days * 100) / Math.max(joinedDaysAgo, 1)),
      );
    // After the row above: by it the rewards know that these points are written here.
    const past = pastPractice(person.id, { days, streak, words, minutes, points, joinedDaysAgo });
    this.events.addAll(
      userId,
      past.flatMap((day) => sumsOf(businessDay(this.clock, -day.daysAgo), day)),
    );
  }

  #practise(learner: SampleLearner, today: string): void {
    for (let day = dayAfter(learner.practised_until); day <= today; day = dayAfter(day)) {
      const zeal = zealOn(learner.person_id, day);
      if (chance(learner.person_id, day) * 100 >= learner.active_percent * zeal) continue;
      const effort = zeal * (0.5 + chance(learner.person_id, 'effort', day));
      this.events.addAll(
        learner.user_id,
        sumsOf(day, {
          words: Math.round(learner.words_a_day * effort),
          minutes: Math.round(learner.minutes_a_day * effort),
          points: Math.round(learner.points_a_day * effort),
        }),
      );
    }
  }
}

const sumsOf = (day: string, { words, points, minutes }: Omit<DayOfPractice, 'daysAgo'>): DaySum[] => [
  { kind: 'words', day, amount: words },
  { kind: 'points', day, amount: points },
  { kind: 'seconds', day, amount: minutes * 60 },
];
