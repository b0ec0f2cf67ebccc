import { type Commands, printRecord, timeText } from '../command';

export const feedbackCommands: Commands = {
  'feedback list': {
    does: 'what learners wrote about words, questions and the app, newest first',
    run({ feedback }) {
      for (const { id, nickname, type, content, details, createtime } of feedback.latest()) {
        printRecord(`${id}  ${timeText(createtime)}  ${nickname}  ${type}  ${content}  ${details}`);
      }
    },
  },
};
