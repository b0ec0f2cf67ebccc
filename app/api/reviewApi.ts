import { endpointsBelow } from './request/endpoints';

const workbook = endpointsBelow('/workbook/');
const wrongBook = endpointsBelow('/wrong/book/');

/** The words that are due, and the lists of the older review page. */
export const reviewApi = {
  todayPlan: workbook.get('todayPlan'),
  getEntries: workbook.get('entries'),
  learningReviewQueue: workbook.get('learningReviewQueue'),
  learningReviewSubmit: workbook.post('learningReviewSubmit'),
  wrongList: wrongBook.get('list'),
  wrongResolve: wrongBook.post('resolve'),
};

export type ReviewApi = typeof reviewApi;
