/*
 * Opens the exercise on the first five words of the n4 book, after saving its error book guide as
 * seen.
 */
import { catalogueBook } from '../../server/learning/testing';
import type { Addresses } from './address';

export default {
  'pages/learn/exercise': async (learner) => {
    const { house } = learner.install;
    const book = catalogueBook(house, 'n4');
    await learner.post('/study_setting/save', { guide_classic_errorbook: 1 });
    // In the template the array turns into its ids joined by commas.
    return `workbook_id=${book}&entry_ids=${house.workbooks.words(book).slice(0, 5)}`;
  },
} satisfies Addresses;
