/*
 * Runs sharing against a fake phone, from the server's words and link to the sheet, the clipboard
 * and the toasts. Most cases get their phone from phoneWith, which sets how the sheet ends and
 * what the server answers; single cases then replace an answer or a device method. The clock is
 * faked throughout, so the wait for a silent server takes no real time.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createFakePhone, offline, refuse } from '../../../platform/fake/fakePlatform';
import { PlatformFailure } from '../../../platform/failure';
import type { ShareContent } from '../../../platform/platform';
import { shareBaseLink } from '../../config';
import { shareAppLink, shareCustomContent } from './share';
import { fetchShareConfig } from './shareConfig';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** A phone whose share sheet answers as told; without an answer it has none. */
function phoneWith(answer?: 'shared' | string) {
  const phone = createFakePhone();
  const sheets: ShareContent[] = [];
  if (answer) {
    phone.platform.device.share = async (content) => {
      // Noted before the throw, so a sheet that fails is recorded too.
      sheets.push(content);
      if (answer !== 'shared') throw new PlatformFailure(answer);
    };
  }
  // The markup is dropped and the line break becomes a blank, which gives the first line of
  // learnText. No description is sent, so the built-in one is its second line.
  phone.answer('/h5/shareConfig', { title: '<b>Varnelo</b>\n日语', link: 'https://jp.example.com/app' });
  return { phone, sheets };
}

it('leads to where the app came from, unless the build names another address', async () => {
  // The variable has to be set before config is evaluated again by the import below. The
  // shareBaseLink imported at the top keeps its earlier value.
  vi.stubEnv('VITE_SHARE_LINK', '');
  vi.resetModules();
  const { shareBaseLink: link } = await import('../../config');
  vi.unstubAllEnvs();
  expect(link).toBe('http://127.0.0.1/');
});

const learnText = 'Varnelo 日语\n查词、背词、刷题、跟读，陪你学好日语。\nhttps://jp.example.com/app';

it('shares the app with the words and the link of the server', async () => {
  const { phone, sheets } = phoneWith('shared');
  expect(await shareAppLink('learn', shareBaseLink, phone.platform)).toEqual({
    state: 'shared',
    link: 'https://jp.example.com/app',
  });
  expect(sheets).toEqual([{ kind: 'text', summary: learnText, link: 'https://jp.example.com/app' }]);
  expect(phone.toasts).toEqual([]);
});

// A missing sheet and an unsupported one both end at the clipboard. A cancelled one stays silent,
// and "busy" matches neither pattern, so it is reported as failed.
it.each([
  [undefined, 'copied', ['分享链接已复制']],
  ['share:fail not supported', 'copied', ['分享链接已复制']],
  ['share:fail cancel', 'cancelled', []],
  ['share:fail busy', 'failed', ['分享未完成，请重试']],
])('a share sheet that answers "%s" ends as %s', async (answer, state, toasts) => {
  const { phone } = phoneWith(answer);
  expect((await shareAppLink('learn', shareBaseLink, phone.platform)).state).toBe(state);
  expect(phone.toasts).toEqual(toasts);
  // For the app only the link is copied, not the whole text that the sheet would get.
  expect(phone.clipboard).toBe(state === 'copied' ? 'https://jp.example.com/app' : '');
});

it('opens no sheet and says nothing once whoever shared has left', async () => {
  const { phone, sheets } = phoneWith('shared');
  let isCurrent = true;
  const shared = shareAppLink('learn', shareBaseLink, phone.platform, { isCurrent: () => isCurrent });
  // The call above has already passed its first check and is waiting for the server. The check
  // after the answer is the one that ends it, before any sheet opens.
  isCurrent = false;
  expect((await shared).state).toBe('stale');
  expect([sheets, phone.toasts]).toEqual([[], []]);
});

it('shares a text of the page once, and copies all of it where it must', async () => {
  const { phone } = phoneWith();
  // Trimmed, the title equals the summary, so the text holds it once. The href is refused as an
  // address to share, and the base link takes its place.
  const content = { title: ' 一篇文章 ', summary: '一篇文章', href: 'https://nas.local/', copyToast: '去粘贴吧' };
  expect(await shareCustomContent(content, phone.platform)).toEqual({ state: 'copied', link: shareBaseLink });
  expect(phone.clipboard).toBe(`一篇文章\n${shareBaseLink}`);
  expect(phone.toasts).toEqual(['去粘贴吧']);
  // With no sheet and a clipboard that rejects, nothing is left to try.
  phone.platform.device.setClipboard = () => Promise.reject(new PlatformFailure('setClipboardData:fail'));
  expect((await shareCustomContent(content, phone.platform)).state).toBe('failed');
  expect(phone.toasts.at(-1)).toBe('复制失败，请重试');
});

// The order is the scene's link, the general link, then the caller's. The last row overwrites the
// general link with one that is not https, so the caller's is reached.
it.each([
  ['a link for the scene', { scene_links: { listen: 'https://cdn.example.org/l' } }, 'https://cdn.example.org/l'],
  ['an unsafe one', { scene_links: { listen: 'https://cdn.example.org/?SessionID=1' } }, 'https://jp.example.com/app'],
  ['a list in place of the links', { scene_links: ['https://cdn.example.org/l'] }, 'https://jp.example.com/app'],
  ['nothing that may be shared', { link: 'http://jp.example.com/' }, 'https://base.example.com/x'],
])('takes the best link that may be shared when the server has %s', async (_name, data, link) => {
  const { phone } = phoneWith();
  phone.answer('/h5/shareConfig', { link: 'https://jp.example.com/app', ...data });
  expect((await fetchShareConfig('listen', 'https://base.example.com/x', phone.platform.http)).link).toBe(link);
});

it('does without a server that fails, refuses or takes too long', async () => {
  const { phone } = phoneWith();
  // This base may not be shared either, so the link has to fall back to shareBaseLink.
  const fetch = () => fetchShareConfig('learn', 'http://unsafe.example.com/', phone.platform.http);
  const builtIn = { title: 'Varnelo', description: '查词、背词、刷题、跟读，陪你学好日语。', link: shareBaseLink };
  phone.answer('/h5/shareConfig', offline());
  expect(await fetch()).toEqual(builtIn);
  // The refusal brings a title, which must not show up in the result.
  phone.answer('/h5/shareConfig', refuse('closed', 0, { title: 'refused' }));
  expect(await fetch()).toEqual(builtIn);
  phone.answer('/h5/shareConfig', () => new Promise(() => {}));
  const waiting = fetch();
  // The request never settles, so only the patience of 3500 ms can end it. The clock must move
  // before the result is awaited, or the test would hang.
  await vi.advanceTimersByTimeAsync(3500);
  expect(await waiting).toEqual(builtIn);
});
