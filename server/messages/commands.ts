/*
 * Adds the operator's command that sends one notice to one learner or to all. The title is a
 * single argument, while all words after it are joined with spaces into the text.
 */
import { forLearners, learnersNamed, namesOf } from '../accounts/learnersNamed';
import { type Commands, printRecord } from '../command';

export const messageCommands: Commands = {
  'notice send': {
    words: '<id | mobile number | all> <title> <text>',
    does: 'puts a notice into the message centre; should it break off, the same command goes on with it within five minutes',
    async run(house, whom, title = '', ...text) {
      const content = text.join(' ').trim();
      // Refused before any learner is looked up, so nothing has been sent.
      if (!title.trim() || !content) throw new Error('A notice needs a title and a text.');
      const learners = learnersNamed(house, whom);
      const notice = { category: 'notice', bizType: 'notice', title, content } as const;
      // Because of sendOnce a repeated command reaches only those who lack the notice.
      await forLearners(house, learners, (id) => house.notifications.sendOnce(id, notice));
      printRecord(`Sent to ${namesOf(house, learners)}.`);
    },
  },
};
