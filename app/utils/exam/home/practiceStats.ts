import type { PracticeStats } from '../../../../contract/exam/results';
import { practiceApi } from '../../../api/practiceApi';
import { type FieldsOf, isAbsent, recordOf } from '../../records/fields';
import type { ExamFamily } from '../examFamilies';
import { firstNumber } from '../questions/itemFields';

/** The four figures of a family's home. */
export interface HomeFigures {
  studyDays: number;
  done: number;
  /** Absent while no answer is judged. */
  accuracy?: number;
  wrongCount: number;
}

/** An answer that does not say how many questions were answered is no statistic. */
export async function fetchPracticeStats(range: string, category: string): Promise<FieldsOf<PracticeStats>> {
  const stats = recordOf<PracticeStats>((await practiceApi.stats({ range, category })).data);
  const total = stats.answer_total;
  if (isAbsent(total) || !Number.isFinite(Number(total))) throw new Error('invalid_stats_response');
  return stats;
}

/** "其它" is whatever the learner makes of it, and shows the figures of all practice. */
export async function fetchHomeFigures(family: ExamFamily): Promise<HomeFigures> {
  const stats = await fetchPracticeStats('all', family === 'others' ? 'all' : family);
  const accuracy = stats.avg_accuracy;
  return {
    studyDays: firstNumber(stats.study_days),
    done: firstNumber(stats.answer_total),
    accuracy: accuracy === null ? undefined : Math.round(firstNumber(accuracy)),
    wrongCount: firstNumber(stats.wrong_total),
  };
}
