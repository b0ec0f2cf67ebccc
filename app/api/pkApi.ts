import { endpointsBelow } from './request/endpoints';

const { get, post } = endpointsBelow('/pk/');

/** Duels. The server matches, asks, scores and decides. */
export const pkApi = {
  getHome: get('home'),
  matchCreate: post('matchCreate'),
  match: post('matchCreate'),
  matchStatus: get('matchStatus'),
  matchCancel: post('matchCancel'),
  cancelMatch: post('matchCancel'),
  battleState: get('battleState'),
  battleAnswer: post('battleAnswer'),
  battleSkip: post('battleSkip'),
  battleResult: get('battleResult'),

  // Our server has no endpoint for these, and no page calls them.
  leaderboard: get('leaderboard'),
  battleHint: post('battleHint'),
};
