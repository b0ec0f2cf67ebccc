import { expect, type Page } from '@playwright/test';
import type { House } from '../../server/house';
import { rightLetter } from '../../server/learning/testing';
import { pageOn } from '../kit/browser';
import { tap } from './tap';

/** Answers the exercise that follows a group of cards, to its end. A question that is answered wrongly comes once more. */
export async function answerExercise(phone: Page, house: House, learnerId: number, { mistakes = 0 } = {}) {
  const exercise = pageOn(phone, 'pages/learn/exercise');
  const newest = house.db.prepare<[number], number>('SELECT MAX(id) FROM exercise_session WHERE user_id = ?').pluck();
  await expect.poll(() => newest.get(learnerId)).not.toBeNull();
  const session = newest.get(learnerId)!;
  const questions = house.exerciseSessions.get(learnerId, session).queue.length + mistakes;

  for (let no = 1; no <= questions; no += 1) {
    await exercise.getByText(`第 ${no} 题`).waitFor();
    await expect.poll(() => house.exerciseSessions.get(learnerId, session).queue.length).toBeGreaterThanOrEqual(no);
    const right = rightLetter(house, learnerId, session, no);
    if (no > mistakes) await tap(exercise, new RegExp(`^选项 ${right}：`));
    else await tap(exercise, new RegExp(`^选项 [^${right}]：`), '关闭词卡并继续练习', '下一题');
  }
}
