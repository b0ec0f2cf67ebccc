import { endpointsBelow } from './request/endpoints';

const { get, post } = endpointsBelow('/report/');

/** What learners find wrong with what others wrote or said. */
export const reportApi = {
  create: post('create'),
  my: get('my'),
  meta: get('meta'),
};
