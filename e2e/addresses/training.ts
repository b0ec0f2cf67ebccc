import { catalogueBook } from '../../server/learning/testing';
import type { Learner } from '../kit/install';
import type { Addresses } from './address';

/** With a book and some error words, every training page has something to show. */
function studying(learner: Learner): string {
  const { house } = learner.install;
  const book = catalogueBook(house, 'n5');
  house.workbooks.join(learner.id, book);
  for (const id of house.workbooks.words(book).slice(300, 308)) house.wrongWords.add(learner.id, id, book);
  return '';
}

export default {
  'pages/learn/training-spell': studying,
  'pages/learn/training-dictation': studying,
  'pages/learn/training-handwrite': studying,
  'pages/learn/flashcard-goal': studying,
  'pages/learn/flashcard': (learner) => `${studying(learner)}range=wrong`,
  'pages/learn/word-list-full': studying,
  'pages/learn/word-list-today': studying,
  'pages/learn/training-select': (learner) => `${studying(learner)}type=all`,
  // Its words are handed over by the page that opens it.
  'pages/learn/spell-word-list': '',
  'pages/listen/goal': studying,
  'pages/listen/walkman': studying,
} satisfies Addresses;
