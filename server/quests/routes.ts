/*
 * Serves two questions about a workbook's stages: how far the learner has come, and
 * multiple-choice questions for one stage. Both handlers first pass the workbook through
 * `workbooks.visible` for the asking learner and take the stages from the id it returns, so
 * progress and questions rest on the same list.
 */
import { Type } from 'typebox';
import type { ChallengeStatus, QuestQuestion, QuestQuestions } from '../../contract/quest';
import type { Routes } from '../http/routes';
import { Id } from '../http/ids';
import { meaningChoices } from '../questions/meaningChoices';
import { runOfDays } from '../study/runOfDays';

const Stage = Type.Object({
  workbook_id: Id,
  stage_no: Type.Integer(),
  count: Type.Integer({ minimum: 1, maximum: 50, default: 6 }),
});

/** Quests keep nothing of their own: a stage is cleared by learning its words, in whichever way. */
export const questRoutes: Routes = (api, { clock, workbooks, standings, learnedWords, wordBank }) => {
  api.get(
    '/workbook/challengeSessionStatus',
    { schema: { querystring: Type.Object({ workbook_id: Id }) } },
    async ({ learner, query }): Promise<ChallengeStatus> => {
      const book = workbooks.visible(learner.id, query.workbook_id);
      const stages = workbooks.stages(book.id);
      // As in the book's progress: a word that the learner filters out is never asked, and must not bar the way.
      const unlearned = new Set(standings.of(learner.id, book).unlearned);
      // Stages are cleared from the front: the first one with an unlearned word ends the count,
      // even if later ones are done. With three stages and an unlearned word in the second, the
      // index is 1, so one is cleared and the current one is 2. With nothing unlearned, -1 becomes
      // 3 cleared, and the current stage stays at 3.
      const firstOpen = stages.findIndex((words) => words.some((id) => unlearned.has(id)));
      const cleared = firstOpen === -1 ? stages.length : firstOpen;
      return {
        stage_total: stages.length,
        stage_cleared: cleared,
        stage_current: Math.min(cleared + 1, stages.length),
        star_count: cleared,
        streak_days: runOfDays(new Set(learnedWords.inRound(learner.id, book).values()), clock),
      };
    },
  );

  api.get(
    '/workbook/questQuestions',
    { schema: { querystring: Stage } },
    async ({ learner, query }): Promise<QuestQuestions> => {
      const stages = workbooks.stages(workbooks.visible(learner.id, query.workbook_id).id);
      // Stages are numbered from 1. A number outside the list, 0 included, gives no words instead
      // of an error here.
      const wanted = { words: stages[query.stage_no - 1] ?? [], book: stages.flat(), count: query.count };
      const questions = meaningChoices(wordBank, Math.random, wanted).map(
        ({ headword, kana, options, rightIndex }): QuestQuestion => ({
          word: headword,
          kana,
          options,
          correct_index: rightIndex,
        }),
      );
      return { questions };
    },
  );
};
