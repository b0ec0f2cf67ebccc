import type { ApiEnvelope } from '../../../contract/envelope';
import { apiGet, apiPost, type Parameters, type RequestOptions } from './request';

/** `params` are the query of a GET and the JSON body of a POST. */
export type Endpoint = (params?: Parameters, options?: RequestOptions) => Promise<ApiEnvelope>;

/** What the rows of an API object are made of: the endpoints below one address. */
export const endpointsBelow = (base: string) => ({
  get:
    (path: string): Endpoint =>
    (params, options) =>
      apiGet(base + path, params, options),
  post:
    (path: string): Endpoint =>
    (body, options) =>
      apiPost(base + path, body, options),
});

/** A value as one step of a path. It can come from a page's address, and must not lead the request, with its token, elsewhere. */
export function pathStep(value: string | number): string {
  const step = String(value);
  if (step === '.' || step === '..') throw new Error('path_step_invalid');
  return encodeURIComponent(step);
}
