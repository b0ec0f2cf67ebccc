/*
 * Sends the requests for the learner's notifications and for two groups of settings, those of
 * notifications and those of reminders.
 */
import { apiGet, apiPost, type Parameters } from './request/request';

const silent = { silent: true } as const;

/** The message centre, and what the learner wants to be told of. */
export const messageApi = {
  list: (params: Parameters) => apiGet('/notification/list', params),
  // Counts over every category; the caller cannot narrow it.
  unreadCount: () => apiGet('/notification/unreadCount', { category: 'all' }),
  read: (id: number) => apiPost('/notification/read', { id }),
  delete: (ids: readonly number[]) => apiPost('/notification/delete', { ids }),
  settingGet: () => apiGet('/notification/settingGet', {}, silent),
  settingSave: (patch: Parameters) => apiPost('/notification/settingSave', patch, silent),
  // Goes without `silent`, unlike the three other calls for settings.
  reminderGet: () => apiGet('/reminder/settingGet'),
  reminderSave: (patch: Parameters) => apiPost('/reminder/settingSave', patch, silent),
};
