import { learnersNamed, namesOf } from '../accounts/learnersNamed';
import { type Commands, printRecord } from '../command';
import { inTransaction } from '../database/database';

export const messageCommands: Commands = {
  'notice send': {
    words: '<id | mobile number | all> <title> <text>',
    does: 'puts a notice into the message centre',
    run(house, whom, title = '', ...text) {
      const content = text.join(' ').trim();
      if (!title.trim() || !content) throw new Error('A notice needs a title and a text.');
      const learners = learnersNamed(house, whom);
      inTransaction(house.db, () => {
        for (const id of learners)
          house.notifications.add(id, { category: 'notice', bizType: 'notice', title, content });
      });
      printRecord(`Sent to ${namesOf(house, learners)}.`);
    },
  },
};
