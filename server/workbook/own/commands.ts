/*
 * Gives the operator three console commands over the words that wait for a dictionary entry: one
 * prints them, one puts an existing entry into the books that wait, one ends the wait. The number
 * printed by the first is what the other two take, and both turn it back into the word before they
 * change anything.
 */
import { type Commands, printRecord, timeText } from '../../command';
import type { House } from '../../house';
import { matchWord, plainWord } from './matchWord';

function waitingWord({ waitingWords }: House, number = ''): string {
  // Ids are compared as text, so "07" or a number left out finds nothing and throws.
  const waiting = waitingWords.all().find(({ id }) => String(id) === number);
  if (!waiting) throw new Error(`No word waits under the number "${number}".`);
  return waiting.word;
}

export const waitingWordCommands: Commands = {
  'words waiting': {
    does: 'words that learners want in their books, or tap in a video, and the dictionary lacks; each joins its books once it has an entry',
    run({ waitingWords }) {
      for (const { id, word, books, createtime } of waitingWords.all())
        printRecord(`${id}  ${timeText(createtime)}  ${books} books  ${word}`);
    },
  },
  'words link': {
    words: '<number> <headword> [kana]',
    does: 'puts an entry that the dictionary has into the books that wait for this word',
    run(house, number, headword = '', kana = '') {
      const word = waitingWord(house, number);
      const match = matchWord(house.dictionary, plainWord(headword), plainWord(kana));
      // A headword that is unknown and one that is ambiguous both stop here, before a book
      // changes; the kana can settle the second.
      if (match.is !== 'found') throw new Error(`"${headword}" names no single entry.`);
      const books = house.waitingWords.admit(word, match.entry.id);
      printRecord(`${match.entry.headword}【${match.entry.kana}】 is now in ${books} books.`);
    },
  },
  'words reject': {
    words: '<number>',
    does: 'ends the wait for a word that will get no entry',
    run(house, number) {
      const word = waitingWord(house, number);
      house.waitingWords.reject(word);
      printRecord(`Rejected: ${word}.`);
    },
  },
};
