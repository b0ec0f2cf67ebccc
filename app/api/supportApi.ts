/*
 * Sends customer service calls with the error toast turned off, so a page that wants to tell the
 * learner of a failure must handle the rejection itself.
 */
import { apiGet, apiPost, type Parameters } from './request/request';

const silent = { silent: true } as const;

/** Customer service. */
export const supportApi = {
  config: () => apiGet('/support/config', {}, silent),
  history: (params: Parameters) => apiGet('/support/history', params, silent),
  send: (body: Parameters) => apiPost('/support/send', body, silent),
  unreadCount: (params: Parameters = {}) => apiGet('/support/unreadCount', params, silent),
  markRead: (body: Parameters) => apiPost('/support/markRead', body, silent),
};
