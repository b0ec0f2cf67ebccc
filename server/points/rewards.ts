import { clamp } from '../../contract/arithmetic';
import { getBusinessDate } from '../../contract/businessDate';
import type { PointsBizType } from '../../contract/points';
import type { UsageEvent, UsageEvents } from '../analytics/usageEvents';
import { businessDay, type Clock } from '../clock';
import type { SampleLearners } from '../people/sampleLearners';
import type { Pronunciations } from '../pronunciation/pronunciations';
import type { Reviews } from '../review/reviews';
import type { Schedules } from '../review/schedules';
import { studyDayKinds } from '../study/studyDays';
import type { StudyEvents, StudyKind } from '../study/studyEvents';
import { taskPlan } from '../workbook/records';
import type { Standings } from '../workbook/standings';
import type { Workbooks } from '../workbook/workbooks';
import type { Points } from './points';

/** The stores whose records earn points. */
export interface Rewarded {
  clock: Clock;
  points: Points;
  pronunciations: Pronunciations;
  reviews: Reviews;
  sampleLearners: SampleLearners;
  schedules: Schedules;
  standings: Standings;
  studyEvents: StudyEvents;
  usageEvents: UsageEvents;
  workbooks: Workbooks;
}

interface DailyReward {
  bizType: PointsBizType;
  points: number;
  /** The entries of the diary that may bring it. */
  after: readonly StudyKind[];
  isEarned(house: Rewarded, userId: number, day: string): boolean;
}

/** A daily task asks for the day's plan, and at most for so many words. */
const WORDS_A_TASK = 10;
const ANSWERS_A_DAY = 5;
const LISTENING_MS_A_DAY = 120_000;
const REWARDED_LIKES_A_DAY = 10;

/** The app cuts a longer one. */
const LONGEST_SLICE_MS = 14_400_000;

const taskReward: DailyReward = {
  bizType: 'point_reward_learning_daily',
  points: 10,
  after: ['learned', 'reviews'],
  isEarned: isTaskDone,
};

const dailyRewards: readonly DailyReward[] = [
  { bizType: 'point_reward_checkin_daily', points: 5, after: studyDayKinds, isEarned: () => true },
  taskReward,
  {
    bizType: 'point_reward_quiz_daily',
    points: 5,
    after: ['answers'],
    isEarned: ({ studyEvents }, userId, day) => studyEvents.sum(userId, 'answers', day) >= ANSWERS_A_DAY,
  },
  {
    bizType: 'point_reward_shadow_daily',
    points: 5,
    after: ['listened'],
    isEarned: ({ studyEvents }, userId, day) => studyEvents.sum(userId, 'listened', day) >= LISTENING_MS_A_DAY,
  },
];

/** Whether the new words or the reviews of the daily tasks are done. Only today has a plan. */
function isTaskDone(house: Rewarded, userId: number, day: string): boolean {
  const { clock, workbooks, standings, schedules, studyEvents } = house;
  if (day !== businessDay(clock)) return false;
  const book = workbooks.current(userId);
  const learnedToday = studyEvents.sum(userId, 'learned', day);
  const plan = taskPlan(book && standings.of(userId, book), schedules.today(userId), learnedToday);
  const isDone = (done: number, total: number): boolean => total > 0 && done >= Math.min(total, WORDS_A_TASK);
  return isDone(plan.new_done, plan.new_total) || isDone(plan.review_done, plan.review_total);
}

/** From here on study earns points, in the transaction that records it. */
export function rewardStudy(house: Rewarded): void {
  const { clock, points, pronunciations, reviews, sampleLearners, studyEvents, usageEvents } = house;

  const grant = ({ bizType, points: change, isEarned }: DailyReward, userId: number, day: string): void => {
    if (points.isBooked(userId, bizType, day) || sampleLearners.has(userId)) return;
    if (isEarned(house, userId, day)) points.book(userId, { bizType, cause: day, change });
  };

  studyEvents.onAdded((userId, { kind, day }) => {
    // A report may arrive after midnight. For days before that, a phone could claim whatever it likes; only exams are dated by the server,
    // which ends one whose time has run out when its learner comes back.
    if (kind !== 'answers' && day < businessDay(clock, -1)) return;
    for (const reward of dailyRewards) if (reward.after.includes(kind)) grant(reward, userId, day);
  });

  // The task is also done when its plan shrinks, which the diary doesn't tell: by a second pass, a lower goal or words taken out.
  const grantForTask = (userId: number): void => {
    const today = businessDay(clock);
    if (taskReward.after.some((kind) => studyEvents.sum(userId, kind, today) > 0)) grant(taskReward, userId, today);
  };
  reviews.onSecondPass(grantForTask);
  points.beforeReading(grantForTask);

  usageEvents.onAdded(['listen_play_slice'], (userId, event) => {
    const day = getBusinessDate(clamp(event.occurred_at * 1000, 0, clock.now()));
    studyEvents.add(userId, { kind: 'listened', day, amount: lengthOf(event) });
  });

  pronunciations.onLiked(({ id, owner, liker }) => {
    const bizType = 'point_reward_pronunciation_like';
    if (owner === liker || sampleLearners.has(owner) || points.countToday(owner, bizType) >= REWARDED_LIKES_A_DAY)
      return;
    points.book(owner, { bizType, cause: `${id}:${liker}`, change: 1 });
  });
}

const lengthOf = ({ duration_ms: length }: UsageEvent): number =>
  typeof length === 'number' ? Math.round(clamp(length, 0, LONGEST_SLICE_MS)) : 0;
