/*
 * Checks which text a WeChat failure leads to, and which requests to share or authorize are
 * refused, against a faked native runtime.
 */
import { expect, it, vi } from 'vitest';
import { createEvents } from '../../../platform/browser/events';
import type { NativeRuntime } from '../../../platform/platform';
import { requestWechatAuthCode, shareImageToWechat, wechatErrorText } from './wechat';

// A cancel or a refusal gives an empty text. The code -2 counts as one, but -20 does not, since no
// digit may follow the 2.
it.each([
  ['login:fail cancel', ''],
  ['用户取消', ''],
  ['auth denied', ''],
  ['share:fail [WeChat:-2]', ''],
  ['share:fail -20', '微信分享失败'],
  ['share:fail not installed', '请先安装微信后重试'],
  ['请先安装微信后重试', '请先安装微信后重试'],
  ['', '微信分享失败'],
])('says about the failure %j: %j', (message, text) => {
  expect(wechatErrorText(new Error(message), '微信分享失败')).toBe(text);
});

it('shares a picture to a chat or the timeline, and to nothing else', async () => {
  const shareImage = vi.fn(async () => {});
  const native: NativeRuntime = {
    os: 'iOS',
    isAppInstalled: () => true,
    wechat: { authorize: async () => ({ code: ' ' }), shareImage },
  };
  const { events } = createEvents();
  const phone = { native, events };
  await shareImageToWechat(phone, 'moments', '/a.png');
  expect(shareImage).toHaveBeenCalledWith({ path: '/a.png', scene: 'WXSceneTimeline' });
  // Plain objects inherit `toString`, so a simple lookup would find a function; `Object.hasOwn`
  // lets just the two named targets through.
  await expect(shareImageToWechat(phone, 'toString', '/a.png')).rejects.toThrow('分享图片不可用');
  await expect(shareImageToWechat(phone, 'wechat', '')).rejects.toThrow('分享图片不可用');
  await expect(requestWechatAuthCode(phone)).rejects.toThrow('微信未返回授权码，请重试');

  const withoutWechat = { native: { ...native, isAppInstalled: () => false }, events };
  // Target and path are bad too, but the check for the app comes first and decides the message.
  await expect(shareImageToWechat(withoutWechat, 'nobody', '')).rejects.toThrow('请先安装微信后重试');
  await expect(requestWechatAuthCode(withoutWechat)).rejects.toThrow('请先安装微信后重试');
});
