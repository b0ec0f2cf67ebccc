import { failureText } from '../../../platform/failure';
import type { NativeRuntime } from '../../../platform/platform';

const wechatShareScenes = { wechat: 'WXSceneSession', moments: 'WXSceneTimeline' } as const;

const NOT_INSTALLED = '请先安装微信后重试';
/** A browser has none, and trying again cannot help. */
const NO_WECHAT = '微信登录不可用';

function assertWechatInstalled(native: NativeRuntime | undefined): void {
  const installed = native?.isAppInstalled?.({ packageName: 'com.tencent.mm', action: 'weixin://' });
  if (installed === false) throw new Error(NOT_INSTALLED);
}

/** A one-time code, and no profile. Good for one login or binding. */
export async function requestWechatAuthCode(native: NativeRuntime | undefined): Promise<string> {
  assertWechatInstalled(native);
  if (!native?.wechat) throw new Error(NO_WECHAT);
  const { code } = await native.wechat.authorize();
  if (typeof code !== 'string' || !code.trim()) throw new Error('微信未返回授权码，请重试');
  return code;
}

export async function shareImageToWechat(
  native: NativeRuntime | undefined,
  target: string,
  imagePath: string,
): Promise<void> {
  assertWechatInstalled(native);
  const scene = Object.hasOwn(wechatShareScenes, target) && wechatShareScenes[target as keyof typeof wechatShareScenes];
  if (!scene || !imagePath) throw new Error('分享图片不可用');
  if (!native?.wechat) throw new Error('微信分享不可用');
  await native.wechat.shareImage({ path: imagePath, scene });
}

/** What to say about a failure; empty when the person called it off. */
export function wechatErrorText(failure: unknown, fallback = '微信操作失败，请重试'): string {
  const text = failureText(failure);
  if (/cancel|取消|denied|拒绝|(?<!\d)-2(?!\d)/i.test(text)) return '';
  if (text === NO_WECHAT) return text;
  return /未安装|not install|安装微信/i.test(text) ? NOT_INSTALLED : fallback;
}
