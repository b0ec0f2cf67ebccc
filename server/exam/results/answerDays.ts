import { getBusinessDate } from '../../../contract/businessDate';
import { examTypeOf } from '../../../contract/exam/examTypes';
import type { Db } from '../../database/database';
import type { StudyEvents } from '../../study/studyEvents';
import type { Answering, Ending } from '../sessions/sessions';
import type { Answered, Counted } from '../sessions/answers';
import type { Session } from '../sessions/sessionStore';

interface Sums {
  answered: number;
  right: number;
  waiting: number;
}

const sumsOf = ({ day, right }: Counted): Sums => ({
  answered: day === null ? 0 : 1,
  right: right ?? 0,
  waiting: day !== null && right === null ? 1 : 0,
});

/** Adds up the judged questions that a learner answers: each once, on the day of its first answer, for figures and diary alike. */
export class AnswerDays {
  readonly #mark;
  readonly #add;
  readonly #addTime;

  constructor(
    db: Db,
    private readonly studyEvents: StudyEvents,
  ) {
    this.#mark = db.prepare('UPDATE exam_answer SET counted_day = ?, counted_right = ? WHERE id = ?');
    this.#add = db.prepare(
      `INSERT INTO exam_day (user_id, day, family, section_code, answered, right_count, waiting, cost_ms)
       VALUES (:userId, :day, :family, :code, :answered, :right, :waiting, 0)
       ON CONFLICT DO UPDATE SET answered = answered + excluded.answered, right_count = right_count + excluded.right_count,
         waiting = waiting + excluded.waiting`,
    );
    this.#addTime = db.prepare(
      'UPDATE exam_day SET cost_ms = cost_ms + ? WHERE user_id = ? AND day = ? AND family = ? AND section_code = ?',
    );
  }

  /** While a whole paper runs, a count of its right answers would tell the key. */
  take({ session, answered, day }: Answering): void {
    const counted = this.#count(session, answered, day, session.mode !== 'full');
    if (counted !== answered.counted) this.#mark.run(counted.day, counted.right, answered.answerId);
  }

  /** Now all of them are right or wrong. */
  close({ session, entries, result, endedAt }: Ending): void {
    const counted = entries.flatMap((entry) => {
      const { day } = this.#count(session, entry, getBusinessDate(endedAt), true);
      return day === null ? [] : { day, code: entry.question.section.code };
    });
    // Time is only shown over all sections: one row bears that of the whole session, as score and history tell it.
    const last = counted.sort((one, other) => one.day.localeCompare(other.day)).at(-1);
    if (last) this.#addTime.run(result.usedSec * 1000, session.user_id, last.day, familyOf(session), last.code);
  }

  /** Adds what the sums do not have of an answer yet, and tells what they have now. */
  #count(session: Session, { question, verdict, counted }: Answered, today: string, mayTell: boolean): Counted {
    if (verdict === 'unjudged' || (verdict === 'blank' && counted.day === null)) return counted;
    const day = counted.day ?? today;
    const right = mayTell ? Number(verdict === 'right') : null;
    if (day === counted.day && right === counted.right) return counted;

    const [before, after] = [sumsOf(counted), sumsOf({ day, right })];
    this.#add.run({
      userId: session.user_id,
      day,
      family: familyOf(session),
      code: question.section.code,
      answered: after.answered - before.answered,
      right: after.right - before.right,
      waiting: after.waiting - before.waiting,
    });
    if (counted.day === null) this.studyEvents.add(session.user_id, { kind: 'answers', amount: 1, day });
    return { day, right };
  }
}

const familyOf = (session: Session): string => examTypeOf(session.exam_type_id).family;
