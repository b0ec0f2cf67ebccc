import { type Commands, printRecord, timeText } from '../command';
import { reportTargets } from './reports';
import { takeDown } from './takeDown';

export const reportCommands: Commands = {
  'report list': {
    does: 'comments, recordings, articles, notes and questions that learners find wrong, newest first',
    run({ reports }) {
      for (const { target_type: type, target_id: id, reason, nickname, createtime } of reports.latest()) {
        printRecord(`${timeText(createtime)}  ${type} ${id}  ${reason}  (${nickname})`);
      }
    },
  },
  'report remove': {
    words: '<kind> <id>',
    does: 'takes down what was reported, named as in the list',
    async run(house, kind = '', id = '') {
      const type = reportTargets.find((target) => target === kind);
      if (!type) throw new Error(`The kind is one of: ${reportTargets.join(', ')}.`);
      await takeDown(house, type, Number(id) || 0);
      console.log('Taken down.');
    },
  },
};
