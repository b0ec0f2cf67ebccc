import { endpointsBelow } from './request/endpoints';
import { apiGet, apiPost, type Parameters, type RequestOptions } from './request/request';

const { get, post } = endpointsBelow('/');

/** Entries, look-up, and what the AI proposes where the dictionary has nothing. */
export const dictionaryApi = {
  getEntries: get('dict/entries'),
  getSuggest: get('dict/entries/suggest'),
  /** The id can come from a page's address: only a number gets into the path. */
  getEntryDetail: (id: number | string, params?: Parameters, options?: RequestOptions) =>
    apiGet(`/dict/entries/id/${Number(id) || 0}`, params, options),
  hotSearch: get('dict/hotSearch'),
  aiSuggest: (body: Parameters) => apiPost('/search/aiSuggest', body, { silent: true, timeout: 60_000 }),
  listenWord: (body: Parameters) => apiPost('/search/listenWord', body, { silent: true }),
  toggleFavorite: post('dict_entry/toggleFavorite'),
  getMyFavorites: get('dict_entry/myFavorites'),
  contentRevision: get('dict_entry/contentRevision'),

  // Our server has no endpoint for these, and no page calls them.
  aiGenerate: (q: string) => apiGet('/search/aiword', { q }, { timeout: 300_000 }),
};
