import { endpointsBelow } from './request/endpoints';

const { get, post } = endpointsBelow('/team/');

/** Study teams. The server tells a search from a list, and a room from a detail, by the fields alone. */
export const teamApi = {
  getHome: get('home'),
  create: post('create'),
  getList: get('list'),
  search: get('list'),
  join: post('join'),
  getDetail: get('detail'),
  getRoom: get('detail'),
  getTaskToday: get('taskToday'),
  progressAdd: post('progressAdd'),
  leave: post('leave'),

  // Our server has no endpoint for these, and no page calls them.
  getLeaderboard: get('leaderboard'),
};
