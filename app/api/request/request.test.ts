/*
 * These tests drive the request functions and the forced login against a fake phone. `newPhone`
 * sets up a platform with consent and the login token-1, and `answer` fixes what a path replies:
 * data, a refusal, a raw response or a transport failure. The code under test then leaves its
 * traces in `requests`, `uploads`, `toasts`, `loading` and the storage, which the tests compare.
 * Time is faked throughout, because an ended login acts at once on the storage and the toasts but
 * changes the page later.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { PlatformFailure } from '../../../platform/failure';
import { offline, refuse, succeed } from '../../../platform/fake/fakePlatform';
import { newPhone } from '../../testing/openPage';
import { forceRelogin } from '../login/relogin';
import { apiGet, apiPost, apiUpload, isTransientRequestError } from './request';

beforeEach(() => void vi.useFakeTimers());
afterEach(async () => {
  // A login that has just ended leads to the login page a second later.
  await vi.runAllTimersAsync();
  // This has to come last: without the fake clock there would be no timers left to run by hand.
  vi.useRealTimers();
});

/**
 * The default body has no `msg`, so the text must come from the status alone.
 */
const response = (statusCode: number, data: unknown = '') => ({ statusCode, data });

it('sends parameters as text and leaves out those without a value', async () => {
  const phone = newPhone();
  phone.answer('/list', { count: 1 });
  // Null and undefined drop out, while the empty string stays as `c=`. An array becomes text
  // before it is encoded: [1, 2] gives "1,2" and then `1%2C2`.
  const answer = await apiGet('/list', { a: 1, b: null, c: '', d: '日 &', e: undefined, f: [1, 2], g: false });
  expect(answer).toEqual({ code: 1, msg: '', data: { count: 1 } });
  await apiGet('/list');
  await apiPost('/list');
  // Cuts off the base address, so the expected paths hold for whatever server is configured.
  const sent = phone.requests.map(({ url, method, body, headers }) => [url.split('/api')[1], method, body, headers]);
  const headers = { 'Content-Type': 'application/json', token: 'token-1' };
  expect(sent).toEqual([
    ['/list?a=1&c=&d=%E6%97%A5%20%26&f=1%2C2&g=false', 'GET', undefined, headers],
    ['/list', 'GET', undefined, headers],
    ['/list', 'POST', '{}', headers],
  ]);
});

// The code is compared strictly, so '1' as text counts as a refusal. Messages pass through the
// table of server codes for HTTP 200, 403 and from 500 up; with 404 the word "forbidden" is
// therefore shown as it came.
it.each([
  [refuse(' workbook_not_found '), '当前词本暂不可用，请重新选择词本'],
  [refuse('词本已满'), '词本已满'],
  [refuse(''), '请求失败'],
  [response(200, { code: '1', msg: '' }), '请求失败'],
  [response(200, '<html>'), '请求失败'],
  [response(403, { msg: 'forbidden' }), '没有操作权限'],
  [response(403), '没有访问权限'],
  [response(404, { msg: 'forbidden' }), 'forbidden'],
  [response(404), '网络错误'],
  [response(500, { msg: 'create_failed' }), '创建词本失败，请稍后重试'],
  [response(502), '服务器繁忙，请稍后重试'],
  [new PlatformFailure('request:fail timeout'), '请求超时，请检查网络'],
  [offline(), '网络请求失败'],
])('answers %j with a text that a learner understands, unless the caller speaks itself', async (answer, text) => {
  const phone = newPhone();
  phone.answer('/list', answer);
  // The silent call goes first: it must still reject, and the single toast at the end can then
  // only stem from the second call.
  await expect(apiGet('/list', {}, { silent: true })).rejects.toBeTruthy();
  expect(phone.toasts).toEqual([]);
  await expect(apiGet('/list')).rejects.toBeTruthy();
  expect(phone.toasts).toEqual([text]);
});

it('sends nothing before there is consent', async () => {
  const phone = newPhone();
  // A new phone starts with consent; taking away the stored version withdraws it.
  phone.platform.storage.remove('app_privacy_consent_version');
  await expect(apiGet('/list', {}, { loading: true })).rejects.toThrow('privacy_consent_required');
  await expect(apiUpload('/file', 'a.png')).rejects.toThrow('privacy_consent_required');
  // Consent is checked before the loading counter goes up. Otherwise the indicator would appear
  // for a request that is never sent.
  expect([phone.requests, phone.toasts, phone.loading]).toEqual([[], [], null]);
});

it('fails like any request when a text cannot be sent, such as half an emoji', async () => {
  newPhone();
  // `encodeURIComponent` throws on a lone surrogate. Since `apiGet` is async, callers get this as
  // a rejection and not as an exception at the call.
  const answer = apiGet('/list', { word: '\ud83d' });
  await expect(answer).rejects.toThrow(URIError);
});

it('shows one loading indicator until the last answer is there', async () => {
  const phone = newPhone();
  let arrive = () => {};
  const slow = new Promise<void>((resolve) => (arrive = resolve));
  phone.answer('/quick', offline());
  phone.answer('/slow', async () => {
    await slow;
    return succeed();
  });
  const slowly = apiGet('/slow', {}, { loading: true });
  // The counter goes from 0 to 1 with the slow call, to 2 with this one and back to 1 when it
  // fails, so the indicator must stay. Only the slow answer brings it to 0.
  await expect(apiGet('/quick', {}, { loading: true, silent: true })).rejects.toBeTruthy();
  expect(phone.loading).toBe('加载中');
  arrive();
  await slowly;
  expect(phone.loading).toBeNull();
});

it.each([
  ['a refusal', refuse('该设备已被下线，请重新登录', 401)],
  ['an HTTP status', response(401, { msg: '该设备已被下线，请重新登录' })],
])('leads to the login page once when the login has ended, told by %s', async (_how, answer) => {
  const phone = newPhone();
  const relaunched: string[] = [];
  phone.platform.nav.relaunch = async (url) => void relaunched.push(url);
  phone.answer('/list', answer);
  // Both requests leave with the same token, so both answers report the same ended login. Only one
  // toast may follow, and it shows although both calls are silent.
  await Promise.allSettled([apiGet('/list', {}, { silent: true }), apiGet('/list', {}, { silent: true })]);
  expect(phone.toasts).toEqual(['该设备已被下线，请重新登录']);
  expect([phone.platform.storage.get('token'), phone.platform.storage.get('userInfo')]).toEqual([undefined, undefined]);
  expect(relaunched).toEqual([]);
  // A further call within the waiting second adds neither a toast nor a second move to the login
  // page.
  forceRelogin();
  await vi.advanceTimersByTimeAsync(1000);
  expect(relaunched).toEqual(['/pages/login/index']);
  // Once the login page has been opened, the next ended login is told again, hence two toasts.
  forceRelogin();
  expect(phone.toasts).toHaveLength(2);
});

it('keeps a newer login when the answer to an older one comes late', async () => {
  const phone = newPhone();
  phone.answer('/list', () => {
    // The handler runs after the request has read token-1. The refusal thus belongs to a login
    // that is no longer stored, and must not clear its successor.
    phone.platform.storage.set('token', 'token-2');
    return refuse('请先登录', 401);
  });
  await expect(apiGet('/list')).rejects.toMatchObject({ code: 401 });
  expect(phone.platform.storage.get('token')).toBe('token-2');
  expect(phone.toasts).toEqual([]);
});

it('does not leave the page when the learner has logged in again meanwhile', async () => {
  const phone = newPhone();
  const relaunch = vi.spyOn(phone.platform.nav, 'relaunch');
  forceRelogin();
  // The new token arrives within the second between the toast and the move, so the timer has to
  // look at the storage again when it fires.
  phone.platform.storage.set('token', 'token-2');
  await vi.advanceTimersByTimeAsync(1000);
  expect(relaunch).not.toHaveBeenCalled();
});

it('uploads a file with its fields and gives the record of the answer', async () => {
  const phone = newPhone();
  phone.answer('/file', { url: '/uploads/1.png' });
  expect(await apiUpload('/file', 'a.png', { kind: 'avatar' })).toEqual({ url: '/uploads/1.png' });
  expect(phone.uploads[0]).toMatchObject({
    filePath: 'a.png',
    name: 'file',
    formData: { kind: 'avatar' },
    headers: { token: 'token-1' },
  });
});

// Uploads show the server's message untranslated, so `file_too_large` stays a code. Unlike in
// `apiGet`, a 401 sent as text also ends the login, and a status outside 200 to 299 fails even
// when the body says code 1.
it.each([
  [refuse('file_too_large'), 'file_too_large'],
  [refuse(''), '上传失败'],
  [response(500, { code: 1, msg: '', data: {} }), '上传失败'],
  [response(413, { code: 0, msg: '文件过大' }), '文件过大'],
  [new PlatformFailure('uploadFile:fail timeout'), '上传超时，请检查网络'],
  [offline(), '上传失败'],
  [response(200, { code: '401', msg: '登录已过期' }), '登录已过期'],
  [response(401), '请先登录'],
])('fails an upload that is answered with %j', async (answer, text) => {
  const phone = newPhone();
  phone.answer('/file', answer);
  await expect(apiUpload('/file', 'a.png')).rejects.toBeTruthy();
  expect(phone.toasts).toEqual([text]);
});

it.each([
  [200, '上传失败，返回数据异常'],
  [502, '上传失败'],
])('says what is wrong with an upload whose answer is a web page, status %i', async (statusCode, text) => {
  const phone = newPhone();
  const result = Promise.resolve({ statusCode, data: '<html>' });
  // Replaces the whole upload so that the body arrives as raw text. It cannot be parsed, so the
  // rejection carries the response with its status instead of a body.
  phone.platform.http.upload = () => ({ result, abort: () => {}, onProgress: () => {} });
  await expect(apiUpload('/file', 'a.png')).rejects.toMatchObject({ statusCode });
  expect(phone.toasts).toEqual([text]);
});

// A status of 0 counts as absent, so `status` decides in the second row. A plain 500 is not
// retried, and the word "network" counts in `errMsg` but not in `msg`.
it.each([
  [{ statusCode: 503 }, true],
  [{ statusCode: 0, status: 502 }, true],
  [{ statusCode: 500 }, false],
  [offline(), true],
  [new PlatformFailure('request:fail timeout'), true],
  [{ code: 0, msg: 'network' }, false],
  ['offline', false],
])('%j is worth another try: %s', (failure, expected) => {
  expect(isTransientRequestError(failure)).toBe(expected);
});
