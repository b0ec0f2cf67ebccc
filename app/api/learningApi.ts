import { endpointsBelow } from './request/endpoints';

const { get, post } = endpointsBelow('/');

/** The figures of a learner's study, and the tips that were closed for good. */
export const learningApi = {
  stats: get('learning/stats'),
  calendar: get('learning/calendar'),
  today: get('learning/dashboard'),
  getTip: get('user_tip/get'),
  dismissTip: post('user_tip/dismiss'),
};
