/*
 * Gives the operator two commands, one to page through feedback and one to answer it, with or
 * without points. Both read raw words from the command line; unknown ids and repeated rewards are
 * refused by the feedback store, whose errors pass through.
 */
import { nameAndId } from '../accounts/learnersNamed';
import { type Commands, printPage, printRecord, timeText } from '../command';
import { readGrant } from '../points/commands';

export const feedbackCommands: Commands = {
  'feedback list': {
    words: '[open] [page]',
    does: 'what learners wrote about words, questions and the app, newest first; with "open" only what is not answered',
    run({ feedback }, ...words) {
      const unanswered = words[0] === 'open';
      // The flag doubles as an index: after 'open' the page is the second word, otherwise the
      // first.
      printPage(words[Number(unanswered)], (slice) =>
        feedback.latest(slice, unanswered).map((row) => {
          const state = row.answered ? '  (answered)' : '';
          const author = `${row.nickname} (${row.user_id})`;
          return `${row.id}  ${timeText(row.createtime)}  ${author}  ${row.type}${state}  ${row.content}  ${row.details}`;
        }),
      );
    },
  },
  'feedback answer': {
    words: '<feedback> [+points] <text>',
    does: "answers feedback, a consultation or a request for deletion in the learner's message centre",
    run(house, id, ...words) {
      // The shift takes the points off the words before the text is joined: '+50 Thank you' grants
      // 50 and sends 'Thank you'.
      const reward = words[0]?.startsWith('+') ? readGrant(words.shift()?.slice(1)) : 0;
      const text = words.join(' ').trim();
      if (!text) throw new Error('The answer has no text.');
      const author = house.feedback.answer(Number(id), text, reward);
      printRecord(`Sent to ${nameAndId(house, author)}${reward > 0 ? `, with ${reward} points` : ''}.`);
    },
  },
};
