/*
 * Has the learner join the n5 book before the classic lesson opens on it, while the finish page
 * takes its figures from the query alone.
 */
import { catalogueBook } from '../../server/learning/testing';
import type { Addresses } from './address';

export default {
  'pages/learn/classic': async (learner) => {
    const id = catalogueBook(learner.install.house, 'n5');
    await learner.post('/workbook/join', { workbook_id: id });
    return `workbook_id=${id}`;
  },
  'pages/learn/finish':
    'mode=classic&learned=30&total=30&correct=28&question_total=66&question_correct=60&duration=750',
} satisfies Addresses;
