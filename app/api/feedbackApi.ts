import { endpointsBelow } from './request/endpoints';
import { apiPost, type Parameters } from './request/request';

const { get, post } = endpointsBelow('/feedback/');

export const feedbackApi = {
  submit: post('submit'),
  /** Its form says itself what went wrong. */
  consultation: (body: Parameters) => apiPost('/feedback/consultation', body, { silent: true }),
  question: post('question'),

  // Our server has no endpoint for these, and no page calls them.
  my: get('my'),
};
