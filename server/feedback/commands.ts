import { type Commands, printRecord, timeText } from '../command';
import { readGrant } from '../points/commands';

export const feedbackCommands: Commands = {
  'feedback list': {
    does: 'what learners wrote about words, questions and the app, newest first',
    run({ feedback }) {
      for (const { id, nickname, type, content, details, answered, createtime } of feedback.latest()) {
        const state = answered ? '  (answered)' : '';
        printRecord(`${id}  ${timeText(createtime)}  ${nickname}  ${type}${state}  ${content}  ${details}`);
      }
    },
  },
  'feedback answer': {
    words: '<feedback> [+points] <text>',
    does: "answers feedback, a consultation or a request for deletion in the learner's message centre",
    run({ feedback }, id, ...words) {
      const reward = words[0]?.startsWith('+') ? readGrant(words.shift()?.slice(1)) : 0;
      const text = words.join(' ').trim();
      if (!text) throw new Error('The answer has no text.');
      feedback.answer(Number(id), text, reward);
      console.log('Sent.');
    },
  },
};
