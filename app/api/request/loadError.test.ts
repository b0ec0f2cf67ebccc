/*
 * Pins down which text a page shows for a failed load, and which answers count as having a list.
 */
import { expect, it } from 'vitest';
import { PlatformFailure } from '../../../platform/failure';
import { describeLoadError, requireListResponse } from './loadError';

const login = '请登录后重新加载';
const fallback = '加载失败，请稍后重试';

// The order of the checks shows in the mixed rows: a 401 in the body wins over the status 500
// around it, and a timeout is told as such although its status is 503.
it.each([
  [{ statusCode: 401 }, login],
  [{ code: 401, msg: '' }, login],
  [{ statusCode: 500, data: { code: 401 } }, login],
  [{ code: 0, msg: '请先登录' }, login],
  [{ code: 0, msg: '登录状态已过期' }, login],
  [new Error('Not login'), login],
  [new Error('privacy_consent_required'), '请先在首页确认隐私协议，再返回重新加载'],
  [{ statusCode: 503, errMsg: 'request:fail Timeout' }, '加载超时，请检查网络后重试'],
  [{ statusCode: 503 }, '服务暂不可用，请稍后重试'],
  [new PlatformFailure('request:fail'), '网络连接失败，请检查网络后重试'],
  [{ code: 0, msg: 'entry_not_found' }, fallback],
  [undefined, fallback],
  ['text', fallback],
])('describes %j as "%s"', (failure, text) => {
  expect(describeLoadError(failure)).toBe(text);
});

it('tells an empty list from an answer without one', () => {
  expect(requireListResponse({ data: { list: [] } })).toEqual([]);
  expect(requireListResponse<{ rows: number[] }>({ code: '1', data: { rows: [1] } }, 'rows')).toEqual([1]);
  // The second answer has a list, but its code 0 refuses it; the others have none.
  for (const answer of [null, { code: 0, data: { list: [] } }, { code: 1, data: {} }, { code: 1, data: null }]) {
    expect(() => requireListResponse(answer)).toThrow('invalid_list_response');
  }
});
