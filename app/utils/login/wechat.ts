import { failureText } from '../../../platform/failure';
import type { AppEvents, NativeRuntime, Platform } from '../../../platform/platform';

type WechatPhone = Pick<Platform, 'native' | 'events'>;

const wechatShareScenes = { wechat: 'WXSceneSession', moments: 'WXSceneTimeline' } as const;

const NOT_INSTALLED = '请先安装微信后重试';
/** A browser has none, and trying again cannot help. */
const NO_WECHAT = '微信登录不可用';

/** WeChat answers at once when its own buttons lead back. */
const SILENCE_MS = 4000;

/** Whoever comes back by the list of apps leaves WeChat without an answer for good: some seconds later this fails with `silence`. */
async function answerAfterReturn<Answer>(
  events: Pick<AppEvents, 'onShow' | 'onHide'>,
  answer: Promise<Answer>,
  silence: string,
): Promise<Answer> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let giveUp = (_failure: Error): void => {};
  const given = new Promise<never>((_resolve, reject) => (giveUp = reject));
  const stops = [
    events.onHide(() => clearTimeout(timer)),
    events.onShow(() => (timer = setTimeout(giveUp, SILENCE_MS, new Error(silence)))),
  ];
  try {
    return await Promise.race([answer, given]);
  } finally {
    clearTimeout(timer);
    for (const stop of stops) stop();
  }
}

function assertWechatInstalled(native: NativeRuntime | undefined): void {
  const installed = native?.isAppInstalled?.({ packageName: 'com.tencent.mm', action: 'weixin://' });
  if (installed === false) throw new Error(NOT_INSTALLED);
}

/** A one-time code, and no profile. Good for one login or binding. */
export async function requestWechatAuthCode({ native, events }: WechatPhone): Promise<string> {
  assertWechatInstalled(native);
  if (!native?.wechat) throw new Error(NO_WECHAT);
  const { code } = await answerAfterReturn(events, native.wechat.authorize(), '微信没有回答');
  if (typeof code !== 'string' || !code.trim()) throw new Error('微信未返回授权码，请重试');
  return code;
}

export async function shareImageToWechat(
  { native, events }: WechatPhone,
  target: string,
  imagePath: string,
): Promise<void> {
  assertWechatInstalled(native);
  const scene = Object.hasOwn(wechatShareScenes, target) && wechatShareScenes[target as keyof typeof wechatShareScenes];
  if (!scene || !imagePath) throw new Error('分享图片不可用');
  if (!native?.wechat) throw new Error('微信分享不可用');
  // Nobody knows then whether the picture was sent, so nothing is to be said.
  await answerAfterReturn(events, native.wechat.shareImage({ path: imagePath, scene }), 'cancel');
}

/** What to say about a failure; empty when the person called it off. */
export function wechatErrorText(failure: unknown, fallback = '微信操作失败，请重试'): string {
  const text = failureText(failure);
  if (/cancel|取消|denied|拒绝|(?<!\d)-2(?!\d)/i.test(text)) return '';
  if (text === NO_WECHAT) return text;
  return /未安装|not install|安装微信/i.test(text) ? NOT_INSTALLED : fallback;
}
