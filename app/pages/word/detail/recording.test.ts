// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { offline, refuse, succeed } from '../../../../platform/fake/fakePlatform';
import { settle } from '../../../testing/openPage';
import { openWord, wordPhone } from './testing';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * What a successful upload returns. Its id and url reappear in the body that publishes the take.
 */
const file = { id: 9, url: '/uploads/a.webm' };

/** The recording sheet of 食べる, over a server that takes everything. */
async function openRecorder() {
  // Upload and publishing both succeed unless a test sets another answer, and record=1 opens the
  // sheet together with the page.
  const phone = wordPhone();
  phone.answer('/common/upload', file);
  phone.answer('/pronunciation/create', { audit_status: 'approved' });
  const page = await openWord(phone, 'id=1&record=1');
  return {
    phone,
    page,
    // The tap only asks the recorder to start. The take is running once the recorder reports it,
    // so the event is fired by hand.
    async startTake() {
      await page.tap('开始录音');
      phone.recorder.fire('start');
      await settle();
    },
    async endTake(tempFilePath = 'blob:take') {
      phone.recorder.fire('stop', { tempFilePath, durationMs: 900 });
      await settle();
    },
    // Uploads first, publishings second: [1, 0] means the file was sent but never published.
    sent: () => [phone.uploads.length, phone.asked('/pronunciation/create').length],
  };
}

it('shares a take as soon as it ends, also by itself', async () => {
  const { phone, page, startTake, endTake } = await openRecorder();
  await startTake();
  expect(phone.recorder.take).toMatchObject({ durationMs: 60_000 });
  expect(page.text()).toContain('录音中，停止后自动上传并公开分享');
  // Nothing is tapped after the stop event, so a recorder that ends by itself at the 60 second
  // limit takes the same way.
  await endTake();
  expect(phone.uploads[0]).toMatchObject({ filePath: 'blob:take', headers: { token: 'token-1' } });
  expect(phone.asked('/pronunciation/create')[0]?.body).toBe(
    '{"entry_id":1,"audio_path":"/uploads/a.webm","attachment_id":9}',
  );
  expect(phone.toasts).toEqual(['录音已上传并展现']);
  expect(page.state.showRecord).toBe(false);
});

it('is ready for another take when the microphone is refused', async () => {
  const { phone, page } = await openRecorder();
  await page.tap('开始录音');
  phone.recorder.fire('error', { errMsg: 'start:fail auth deny' });
  await settle();
  expect(phone.toasts).toEqual(['录音失败，请检查麦克风权限']);
  // A second start proves that the error has ended the first attempt and the button works again.
  await page.tap('开始录音');
  expect(phone.recorder.take).not.toBeNull();
});

it('says what the microphone is for before each take, where the app is installed', async () => {
  const { phone, page } = await openRecorder();
  phone.platform.native = { os: 'iOS' };
  // The first explanation is declined, the second accepted. Declining starts no take and shows no
  // error, and agreeing is asked for anew each time.
  phone.modalAnswers = [false, true];
  await page.tap('开始录音');
  expect(phone.recorder.take).toBeNull();
  await page.tap('开始录音');
  expect(phone.recorder.take).not.toBeNull();
  expect(phone.modals.map(({ title }) => title)).toEqual(['发音录音使用说明', '发音录音使用说明']);
  expect(phone.toasts).toEqual([]);
});

it('tells that the phone cannot record, or recorded nothing', async () => {
  const { phone, page, startTake, endTake } = await openRecorder();
  await startTake();
  await endTake('');
  // Replaced only after the first take, which needs a working start. The exception must end as a
  // message and not escape from the tap.
  phone.recorder.start = () => {
    throw new Error('start:fail a recording is running');
  };
  await page.tap('开始录音');
  expect(phone.toasts).toEqual(['未获取到录音', '无法启动录音']);
});

it('keeps a take that could not be sent until it is sent or replaced', async () => {
  const { phone, page, startTake, endTake, sent } = await openRecorder();
  const removed = vi.spyOn(phone.platform.files, 'remove');
  phone.answer('/common/upload', offline());
  await startTake();
  await endTake();
  expect(phone.toasts).toEqual(['上传失败，请检查网络']);

  phone.answer('/common/upload', refuse('文件过大，请重新选择'));
  await page.tap('重试上传');
  // The server reports success but names no file, which counts as a failed upload with the general
  // text.
  phone.answer('/common/upload', { id: 0, url: '' });
  await page.tap('重试上传');
  expect(phone.toasts.slice(1)).toEqual(['文件过大，请重新选择', '上传失败']);
  expect(removed).not.toHaveBeenCalled();

  // Failed sendings leave the recorded file alone, since a retry needs it. It is removed only when
  // a new take replaces it.
  await startTake();
  expect(removed).toHaveBeenLastCalledWith('blob:take');
  await endTake('blob:second');
  phone.answer('/common/upload', file);
  await page.tap('重试上传');
  // Five uploads: offline, refused, without a file, the second take against that same empty
  // answer, and the one that succeeds. Only the last leads to a publishing.
  expect(sent()).toEqual([5, 1]);
  expect(page.state.showRecord).toBe(false);
  expect(removed).toHaveBeenLastCalledWith('blob:second');
});

// The pair counts uploads and publishings after one retry. When the attachment itself is rejected
// the file is sent again, giving [2, 2]. After other errors, unknown ones included, the uploaded
// file is kept and only published again, giving [1, 2].
it.each([
  ['ugc_save_failed', '录音保存失败，请重试', [1, 2]],
  ['attachment_not_owned', '录音附件校验失败，请重试上传', [2, 2]],
  ['no idea', '提交失败，请重试', [1, 2]],
])('after "%s" sends again only what the server lacks', async (code, toast, requests) => {
  const { phone, page, startTake, endTake, sent } = await openRecorder();
  phone.answer('/pronunciation/create', refuse(code));
  await startTake();
  await endTake();
  expect(phone.toasts).toEqual([toast]);
  phone.answer('/pronunciation/create', { audit_status: 'pending' });
  await page.tap('重试上传');
  expect(sent()).toEqual(requests);
  expect(phone.toasts.at(-1)).toBe('录音已上传，暂未展现');
});

it('sends the learner to the login when it has ended, and nothing of the take', async () => {
  const { phone, startTake, endTake, sent } = await openRecorder();
  // The login has run out by the time of the upload. The learner is told to log in, and no
  // publishing follows.
  phone.answer('/common/upload', () => ({ statusCode: 401, data: { code: 401, msg: '', data: null } }));
  await startTake();
  await endTake();
  expect(phone.toasts).toEqual(['请先登录']);
  expect(sent()).toEqual([1, 0]);
});

it('drops a take whose sheet is closed or whose page is left', async () => {
  const { phone, page, startTake, endTake, sent } = await openRecorder();
  await startTake();
  await page.tap('关闭');
  // The recorder delivers its file after the sheet was closed. That late stop must not start an
  // upload, and the same holds below after the page is left.
  await endTake();
  page.state.onRecord();
  await settle();
  await startTake();
  await page.stack.push('/pages/search/index');
  await settle();
  await endTake();
  expect(phone.recorder.take).toBeNull();
  expect(sent()).toEqual([0, 0]);
});

it('keeps the take when its upload is called off', async () => {
  const { phone, page, startTake, endTake, sent } = await openRecorder();
  let arrive = () => {};
  // `arrive` becomes useful only once the upload request is made, so the take has to end before it
  // is called.
  phone.answer('/common/upload', () => new Promise((resolve) => (arrive = () => resolve(succeed(file)))));
  await startTake();
  await endTake();
  expect(page.text()).toContain('正在上传…');
  await page.tap('取消上传');
  // The answer to the cancelled upload still comes in and must not be published. The take remains,
  // so the retry uploads it a second time.
  arrive();
  await settle();
  expect(sent()).toEqual([1, 0]);
  phone.answer('/common/upload', file);
  await page.tap('重试上传');
  expect(sent()).toEqual([2, 1]);
});

it('opens when another page of the word comes back to record', async () => {
  const { page } = await openRecorder();
  await page.stack.push('/pages/word/comments?id=1');
  expect(page.state.showRecord).toBe(false);
  // The flag is set while the card lies beneath another page and is acted on when the card shows
  // again.
  page.state.recordOnNextShow = true;
  await page.stack.back();
  await settle();
  expect(page.text()).toContain('录入自己的发音');
});
