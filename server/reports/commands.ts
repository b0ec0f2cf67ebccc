import { type Commands, printRecord, timeText } from '../command';

export const reportCommands: Commands = {
  'report list': {
    does: 'comments, recordings and articles that learners find wrong, newest first',
    run({ reports }) {
      for (const { target_type: type, target_id: id, reason, nickname, createtime } of reports.latest()) {
        printRecord(`${timeText(createtime)}  ${type} ${id}  ${reason}  (${nickname})`);
      }
    },
  },
};
