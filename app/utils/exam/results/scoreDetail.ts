import type { ScoreDetail } from '../../../../contract/exam/results';
import { practiceApi } from '../../../api/practiceApi';
import { type FieldsOf, isAbsent, isRecord } from '../../records/fields';
import { dayText, unixSeconds } from '../../time/timeText';
import { firstNumber } from '../questions/itemFields';

export const PASS_PERCENT = 60;

export type ScoreFields = FieldsOf<ScoreDetail>;

export async function fetchScoreDetail(sessionId: string | number, withAll = false): Promise<ScoreFields> {
  const { data } = await practiceApi.scoreDetail({ session_id: sessionId, ...(withAll && { with_all: 1 }) });
  if (!isRecord<ScoreDetail>(data)) throw new Error('score_data_missing');
  return data;
}

/** Of the questions that were judged. Unanswered ones count as wrong. */
export interface ResultCounts {
  total: number;
  correct: number;
  wrong: number;
  /** Essays and translations; the other figures do not count them. */
  subjective: number;
  /** Nothing but essays and translations, which nobody has judged. */
  subjectiveOnly: boolean;
}

export function resultCountsOf(detail: ScoreFields): ResultCounts {
  const [total, correct] = [firstNumber(detail.total_q), firstNumber(detail.right_q)];
  const subjective = firstNumber(detail.subjective_q);
  return {
    total,
    subjective,
    correct,
    wrong: isAbsent(detail.wrong_count) ? total - correct : firstNumber(detail.wrong_count),
    subjectiveOnly: subjective > 0 && total === 0,
  };
}

export const usedMinutesOf = (detail: ScoreFields): number => Math.round(firstNumber(detail.used_sec) / 60);

/** Time used and day of the exam, as a shared result tells them. */
export const sharedTimesOf = (detail: ScoreFields): { usedText: string; dateText: string } => ({
  usedText: firstNumber(detail.used_sec) > 0 ? `${usedMinutesOf(detail)} 分钟` : '',
  dateText: dayText(unixSeconds(detail.finished_at) || Date.now() / 1000).replaceAll('-', '.'),
});
