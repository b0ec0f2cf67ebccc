import { recordOf } from '../utils/records/fields';
import { positiveId } from '../utils/records/positiveId';
import { type Endpoint, endpointsBelow } from './request/endpoints';
import { type AllPages, readAllPages } from './request/readAllPages';
import type { Parameters, RequestOptions } from './request/request';

const { get, post } = endpointsBelow('/wrong/book/');

/** All rows of a list of errors, with its figures as the first page gave them. */
export interface WrongBookPage {
  list: Record<string, unknown>[];
  total: number;
  stats: Record<string, unknown>;
}

const withStats = ({ list, total, first }: AllPages): WrongBookPage => ({
  list,
  total,
  stats: recordOf(first['stats']),
});

const allById = (endpoint: Endpoint, params: Parameters, options?: RequestOptions): Promise<WrongBookPage> =>
  readAllPages(
    (paging) => endpoint({ ...params, ...paging }, options),
    (row) => positiveId(row['id']),
  ).then(withStats);

/** Attempts from before answers had ids are known by their time only. */
const attemptKey = ({ answer_id, source, wrong_at }: Record<string, unknown>, position: number): string =>
  Number(answer_id) > 0 ? `answer:${answer_id}:${source}` : `snapshot:${Number(wrong_at) || 0}:${position}`;

/** Words and exam questions that the learner got wrong. */
export const wrongBookApi = {
  getList: get('list'),
  getAllActiveVocab: (options?: RequestOptions) =>
    allById(get('list'), { status: 'active', question_type: 'vocab' }, options),
  getQuestionList: get('questionList'),
  getAllQuestionList: (params: Parameters = {}, options?: RequestOptions) =>
    allById(get('questionList'), params, options),
  getQuestionAttempts: async (params: Parameters = {}, options?: RequestOptions) => {
    const ask = (paging: Parameters) => get('questionAttempts')({ ...params, ...paging }, options);
    const { list, total, first } = await readAllPages(ask, attemptKey);
    return { list, total, totalWrongCount: Math.max(0, Number(first['total_wrong_count']) || 0) };
  },
  batchDelete: post('batchDelete'),
  addToStrong: post('addToStrong'),
  resolve: post('resolve'),
  collect: post('collect'),
  uncollect: post('uncollect'),

  // Our server has no endpoint for these, and no page calls them.
  batchStar: post('batchStar'),
  toggleStar: post('toggleStar'),
  starPreview: get('starPreview'),
};
