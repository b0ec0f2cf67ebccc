import { type Commands, printRecord, timeText } from '../command';

export const supportCommands: Commands = {
  'support list': {
    does: 'messages that wait for an answer, oldest first',
    run({ support }) {
      const open = support.open();
      for (const { id, user_id: userId, nickname, createtime, content, images } of open) {
        const pictures = (JSON.parse(images) as string[]).join(' ');
        printRecord(`${id}  ${timeText(createtime)}  ${nickname} (${userId})  ${[content, pictures].join(' ').trim()}`);
      }
      if (open.length === 0) console.log('Everything is answered.');
    },
  },
  'support answer': {
    words: '<message> <text>',
    does: 'sends an answer to the learner',
    run({ support }, message, ...text) {
      const content = text.join(' ').trim();
      if (!content) throw new Error('The answer has no text.');
      support.answer(Number(message), content);
      console.log('Sent.');
    },
  },
};
