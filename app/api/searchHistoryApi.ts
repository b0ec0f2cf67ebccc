import { endpointsBelow } from './request/endpoints';

const { get, post } = endpointsBelow('/search/');

/** What the learner has looked up. */
export const searchHistoryApi = {
  history: get('history'),
  historyRecord: post('historyRecord'),
  historyDelete: post('historyDelete'),
  historyClear: post('historyClear'),
  hot: get('hot'),
};
