import type { SessionQuestions } from '../../../../contract/exam/session';
import { listOf, recordOf, textIn, wordIn } from '../../records/fields';
import type { ExamQuestion } from './examQuestion';
import { codeOf } from './itemFields';
import type { QuestionFields } from './questionFields';

/** The points of all questions in the `data` of a `sessionQuestions` answer; `null` when one of them is unknown. */
export function sectionScoreTotal(data: unknown): number | null {
  const scores = listOf(recordOf<SessionQuestions>(data).list).map((item) =>
    Number(wordIn(recordOf<QuestionFields>(item), 'question_score') || NaN),
  );
  if (scores.length === 0 || !scores.every((score) => Number.isFinite(score) && score >= 0)) return null;
  return Number(scores.reduce((sum, score) => sum + score).toFixed(6));
}

export const isChoiceQuestion = (question: unknown): boolean =>
  ['choice_single', 'single_choice', 'cloze_choice', 'single', 'radio'].includes(
    codeOf(textIn(recordOf<QuestionFields>(question), 'interaction_type', 'question_type')),
  );

/** The questions that stand on the material of `current`, itself among them; none when it has no such material. */
export function questionsSharingMaterial<Question extends ExamQuestion>(
  questions: readonly Question[],
  current: Question | null,
): Question[] {
  if (!current?.has_shared_material) return [];
  if (current.set_id > 0)
    return questions.filter((other) => other.has_shared_material && other.set_id === current.set_id);
  const passage = current.passage_text.trim();
  return passage ? questions.filter((other) => other.passage_text.trim() === passage) : [];
}
