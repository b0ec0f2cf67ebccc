import { endpointsBelow } from './request/endpoints';

const { get, post } = endpointsBelow('/report/');

/** What learners find wrong with what others wrote or said. */
export const reportApi = {
  create: post('create'),
  meta: get('meta'),

  // Our server has no endpoint for these, and no page calls them.
  my: get('my'),
};
