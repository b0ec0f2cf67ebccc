/*
 * Lets an operator list open support messages and answer or close them. The id at the start of a
 * listed line is the argument of the other two commands, and both print what they settled in the
 * same form.
 */
import { nameAndId } from '../accounts/learnersNamed';
import { type Commands, printPage, printRecord, timeText } from '../command';
import type { OpenMessage } from './support';

/**
 * The images column holds a JSON list of strings. Trimming removes the space left over when a
 * message has no text or no pictures.
 */
function lineOf({ id, user_id: userId, nickname, createtime, content, images }: OpenMessage): string {
  const pictures = (JSON.parse(images) as string[]).join(' ');
  return `${id}  ${timeText(createtime)}  ${nickname} (${userId})  ${[content, pictures].join(' ').trim()}`;
}

export const supportCommands: Commands = {
  'support list': {
    words: '[page]',
    does: 'messages that wait for an answer, oldest first',
    run({ support }, page) {
      printPage(page, (slice) => support.open(slice).map(lineOf));
    },
  },
  'support answer': {
    words: '<message> <text>',
    does: 'sends an answer to the learner, which settles all that they have open',
    // A text without quotes arrives as separate words and is joined again with single spaces. A
    // blank one is refused before anything is sent.
    run(house, message, ...text) {
      const content = text.join(' ').trim();
      if (!content) throw new Error('The answer has no text.');
      const settled = house.support.answer(Number(message), content);
      printRecord(`Sent to ${nameAndId(house, house.support.authorOf(Number(message)))}.`);
      if (settled.length > 0) console.log('Settled with it:');
      for (const one of settled) printRecord(lineOf(one));
    },
  },
  'support close': {
    words: '<message>',
    does: 'settles all that the learner of this message has open, without an answer',
    run({ support }, message) {
      const settled = support.close(Number(message));
      console.log(settled.length > 0 ? 'Settled:' : 'Nothing was open.');
      for (const one of settled) printRecord(lineOf(one));
    },
  },
};
