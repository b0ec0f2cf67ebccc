/*
 * Asks the server below `/wrong/book/` for a learner's errors and posts changes to them. Plain
 * calls are used just as `get` and `post` make them. Lists that are wanted whole go through
 * `readAllPages`, which calls `ask` with the paging of a request. The rows it gathers are then
 * returned together with figures read from its first answer.
 */
import type {
  WrongAttemptList,
  WrongAttemptRow,
  WrongQuestionList,
  WrongQuestionRow,
} from '../../contract/exam/results';
import type { WrongWordList } from '../../contract/vocabulary/workbook';
import { type FieldsOf, recordOf } from '../utils/records/fields';
import { positiveId } from '../utils/records/positiveId';
import { endpointsBelow } from './request/endpoints';
import { readAllPages } from './request/readAllPages';
import type { Parameters, RequestOptions } from './request/request';

const { get, post } = endpointsBelow('/wrong/book/');

/** All rows of a list of errors, with its figures as the first page gave them. */
export interface WrongBookPage<List extends WrongWordList | WrongQuestionList = WrongWordList> {
  list: FieldsOf<List['list'][number]>[];
  /**
   * As the reader reports it; it is not counted from `list` here.
   */
  total: number;
  stats: FieldsOf<List['stats']>;
}

/** Attempts from before answers had ids are known by their time only. */
const attemptKey = ({ answer_id, source, wrong_at }: FieldsOf<WrongAttemptRow>, position: number): string =>
  Number(answer_id) > 0 ? `answer:${answer_id}:${source}` : `snapshot:${Number(wrong_at) || 0}:${position}`;

/** Words and exam questions that the learner got wrong. */
export const wrongBookApi = {
  getList: get('list'),
  getAllActiveVocab: async (options?: RequestOptions): Promise<WrongBookPage> => {
    // The paging is spread last, so it wins over a filter of the same name.
    const ask = (paging: Parameters) => get('list')({ status: 'active', question_type: 'vocab', ...paging }, options);
    const { list, total, first } = await readAllPages<WrongWordList['list'][number]>(ask, ({ id }) => positiveId(id));
    return { list, total, stats: recordOf<WrongWordList['stats']>(recordOf<WrongWordList>(first).stats) };
  },
  getQuestionList: get('questionList'),
  getAllQuestionList: async (
    params: Parameters = {},
    options?: RequestOptions,
  ): Promise<WrongBookPage<WrongQuestionList>> => {
    // Page keys in `params` give way to those of the reader; the other filters go along with every
    // request.
    const ask = (paging: Parameters) => get('questionList')({ ...params, ...paging }, options);
    const { list, total, first } = await readAllPages<WrongQuestionRow>(ask, ({ id }) => positiveId(id));
    return { list, total, stats: recordOf<WrongQuestionList['stats']>(recordOf<WrongQuestionList>(first).stats) };
  },
  // An attempt is told apart by `attemptKey` instead of a positive `id`, and one count takes the
  // place of `stats`.
  getQuestionAttempts: async (params: Parameters = {}, options?: RequestOptions) => {
    const ask = (paging: Parameters) => get('questionAttempts')({ ...params, ...paging }, options);
    const { list, total, first } = await readAllPages<WrongAttemptRow>(ask, attemptKey);
    const counted = Number(recordOf<WrongAttemptList>(first).total_wrong_count);
    // A missing count has become NaN and turns into 0 here, and a negative one is raised to 0: '7'
    // gives 7, undefined and -2 both give 0.
    return { list, total, totalWrongCount: Math.max(0, counted || 0) };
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
