import { endpointsBelow } from './request/endpoints';

const { get, post } = endpointsBelow('/search/');

/** What the learner has looked up. */
export const searchHistoryApi = {
  history: get('history'),
  historyRecord: post('historyRecord'),
  historyDelete: post('historyDelete'),
  historyClear: post('historyClear'),

  // Our server has no endpoint for these, and no page calls them.
  hot: get('hot'),
};
