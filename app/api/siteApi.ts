import { apiGet, type RequestOptions } from './request/request';

/** What the operator says of this install. */
export const siteApi = {
  siteInfo: (options?: RequestOptions) => apiGet('/common/siteInfo', {}, options),
};
