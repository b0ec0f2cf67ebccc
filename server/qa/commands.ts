/*
 * Console commands for the question board: one prints questions with their answers, the other
 * marks an answer as the best and reports whether points were credited.
 */
import { nameAndId } from '../accounts/learnersNamed';
import { type Commands, printRecord, timeText } from '../command';
import { readPost } from '../reports/posts';

export const questionCommands: Commands = {
  'question list': {
    words: '[keyword]',
    does: 'the latest questions with the numbers of their answers',
    run({ helpBoard }, keyword = '') {
      // Viewer 0 stands for no learner and tag 0 for any tag. At most 50 questions are printed.
      for (const { id, title, createtime } of helpBoard.list(0, 0, keyword, { limit: 50, offset: 0 }).list) {
        printRecord(`${timeText(createtime)}  question ${id}  ${title}`);
        for (const answer of helpBoard.answers(0, id)) {
          printRecord(`  answer ${answer.id}${answer.is_best_answer ? ' (best)' : ''}  ${answer.content}`);
        }
      }
    },
  },
  'question best': {
    words: '<answer>',
    does: 'marks the best answer of its question; the first one of a question earns its author points',
    run(house, answer = '') {
      // Text that is no number gives NaN, and so 0.
      const id = Number(answer) || 0;
      // Refuses an answer that is not found, so the lookup of its author below runs only for one
      // that exists.
      const points = house.helpBoard.chooseBest(id);
      const author = nameAndId(house, readPost(house.db, 'qa_answer', id)!.user_id!);
      const reward = points ? `${points} points are credited` : 'Its question has been rewarded before';
      printRecord(`Marked: answer ${id} by ${author}. ${reward}.`);
    },
  },
};
