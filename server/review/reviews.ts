/*
 * Hands out the words that are due, page by page, and books the answers. A row of the queue
 * carries a task key and a business date; the answer sends both back, and they are checked against
 * the schedule as it stands on that day before anything is written. A first pass moves the
 * schedule and adds to the diary, a second pass is closed and reported to the listeners, and both
 * set the familiarity. Submissions run through the receipts, so that a repeated one gets its
 * earlier answer.
 */
import { dayAfter } from '../../contract/businessDate';
import type {
  ReviewQueuePage,
  ReviewQueueRow,
  ReviewReceipt,
  ReviewSubmission,
} from '../../contract/vocabulary/review';
import { businessDay, type Clock } from '../clock';
import type { Dictionary } from '../dictionary/dictionary';
import { sliceOf } from '../http/paging';
import type { Receipts } from '../http/receipts';
import { codedRefusal } from '../http/refusal';
import { sha256 } from '../sha256';
import type { StudyEvents } from '../study/studyEvents';
import type { WordStates } from '../workbook/wordStates';
import { afterReview, familiarityAfter } from './memory';
import { daysBetween, type Schedule, type Schedules } from './schedules';

interface Needs {
  clock: Clock;
  dictionary: Dictionary;
  receipts: Receipts;
  schedules: Schedules;
  studyEvents: StudyEvents;
  wordStates: WordStates;
}

interface QueueQuery {
  window_days: number;
  limit: number;
  page: number;
  queue_token: string;
}

type Judgement = Omit<ReviewSubmission, 'workbook_id' | 'client_token'>;

/**
 * One refusal for whatever shows that the caller's list no longer fits the schedules.
 */
const stale = () => codedRefusal('learning_review_task_stale');

/**
 * The review count goes up with each first pass, so an answered key does not fit again. For
 * learner 7 and word 42: review_7_42_0, after a wrong answer second_7_42_1, and once that pass is
 * closed review_7_42_1.
 */
const taskKey = (userId: number, { entry_id, review_count, is_second }: Omit<Schedule, 'due_day'>): string =>
  `${is_second ? 'second' : 'review'}_${userId}_${entry_id}_${review_count}`;

/** The words that are due, and what an answer makes of them. */
export class Reviews {
  readonly #secondPassListeners: ((userId: number) => void)[] = [];

  constructor(private readonly needs: Needs) {}

  /** A second pass is no entry of the diary. What follows from it is written in its transaction. */
  onSecondPass(listener: (userId: number) => void): void {
    this.#secondPassListeners.push(listener);
  }

  queue(userId: number, { window_days: windowDays, limit, page, queue_token }: QueueQuery): ReviewQueuePage {
    const { clock, schedules } = this.needs;
    const day = businessDay(clock);
    const { today, tomorrow, week, window, state } = schedules.counts(userId, day, windowDays);
    // The day is part of it because the same schedules make another queue tomorrow. The state
    // holds the numbers of words, reviews and open second passes, so an answer to either pass
    // changes it.
    const token = sha256(`${userId}:${day}:${state}`).slice(0, 24);
    // Rows have moved between the pages: the caller would miss some.
    if (page > 1 && queue_token !== token) throw stale();
    const due = schedules.list(userId, day, windowDays, sliceOf({ page, page_size: limit }));
    return {
      engine_enabled: 1,
      business_date: day,
      queue_token: token,
      list: this.#rows(userId, due, day),
      has_more: page * limit < window,
      v1_due_count: today,
      recovery_due_count: 0,
      legacy_due_count: 0,
      window_counts: { today, tomorrow, week },
    };
  }

  #rows(userId: number, due: Schedule[], day: string): ReviewQueueRow[] {
    const schedules = new Map(due.map((schedule) => [schedule.entry_id, schedule]));
    return this.needs.wordStates.rows(userId, [...schedules.keys()]).map((word) => {
      const schedule = schedules.get(word.entry_id)!;
      // Negative when overdue: due on the 12th and asked on the 15th gives -3, which still counts
      // as due.
      const days = daysBetween(day, schedule.due_day);
      return {
        ...word,
        engine: 'v1',
        task_kind: schedule.is_second ? 'same_day_second' : 'scheduled_review',
        task_key: taskKey(userId, schedule),
        business_date: day,
        due: days <= 0 ? 1 : 0,
        days_from_today: days,
      };
    });
  }

  submit(userId: number, clientToken: string, judgement: Judgement): ReviewReceipt {
    const request = { kind: 'review', clientToken, body: judgement, conflict: 'learning_review_client_token_conflict' };
    // The checks sit inside the callback, so that a retry gets its receipt before they could call
    // the task stale.
    return this.needs.receipts.once(userId, request, () => {
      const day = this.#dayOf(judgement);
      return this.#book(userId, judgement, day, this.#openTask(userId, judgement, day));
    });
  }

  /** A session may run past midnight, so yesterday's date still counts. What has waited longer for a network counts today. */
  #dayOf({ business_date: day }: Judgement): string {
    // On the 15th, the 14th stays and the 13th becomes the 15th. A date ahead of today passes
    // through and is refused in #openTask.
    return day < businessDay(this.needs.clock, -1) ? businessDay(this.needs.clock) : day;
  }

  #openTask(userId: number, { entry_id: entryId, task_key: key }: Judgement, day: string): Schedule {
    const { clock, dictionary, schedules } = this.needs;
    const today = businessDay(clock);
    if (!dictionary.entry(entryId)) throw codedRefusal('learning_review_entry_unavailable');
    if (day > today) throw stale();
    // Looked up on the day of the answer, not today: a second pass is open only on the day of its
    // first pass.
    const schedule = schedules.find(userId, entryId, day);
    if (!schedule || taskKey(userId, schedule) !== key) throw stale();
    if (schedule.due_day > today) throw codedRefusal('review_not_due');
    // Due by now, but not yet on the day for which the answer would be booked, such as yesterday's
    // date for a word that is due today.
    if (schedule.due_day > day) throw stale();
    return schedule;
  }

  #book(userId: number, judgement: Judgement, day: string, schedule: Schedule): ReviewReceipt {
    const { schedules, studyEvents, wordStates } = this.needs;
    const { entry_id: entryId } = judgement;
    const known = judgement.result === 'known';
    const comesAgain = !known && !schedule.is_second;
    // Stays 1 for a second pass, which sets no interval of its own and leaves the due day as the
    // first pass set it.
    let intervalDays = 1;
    if (schedule.is_second) {
      // Closed before the listeners run, so that they no longer find it open.
      schedules.closeSecondPass(userId, entryId);
      for (const listener of this.#secondPassListeners) listener(userId);
    } else {
      const review = afterReview(schedules.memory(userId, entryId), day, known);
      intervalDays = review.intervalDays;
      schedules.move(userId, entryId, review.memory, dayAfter(day, intervalDays), comesAgain);
      // After the move: the reward for the day's reviews looks at what is still due.
      studyEvents.add(userId, { kind: 'reviews', amount: 1, day, targetId: entryId });
    }
    const familiarity = familiarityAfter(known, intervalDays);
    // The old state is spread first, so that only the familiarity changes.
    wordStates.set(userId, entryId, { ...wordStates.of(userId, entryId), familiarity });
    // The next key is read after the move, since it needs the raised review count and the second
    // pass that was just opened.
    return {
      ...judgement,
      outcome: known ? 'review_node_completed' : 'review_not_remembered',
      counted_as_review_completed_today: known ? 1 : 0,
      requeue_same_day: comesAgain ? 1 : 0,
      next_task_key: comesAgain ? taskKey(userId, schedules.find(userId, entryId, day)!) : '',
    };
  }
}
