import { endpointsBelow } from './request/endpoints';
import { apiPost, type Parameters } from './request/request';

const { get, post } = endpointsBelow('/feedback/');

export const feedbackApi = {
  submit: post('submit'),
  /** Its form says itself what went wrong. */
  consultation: (body: Parameters) => apiPost('/feedback/consultation', body, { silent: true }),
  my: get('my'),
  question: post('question'),
};
