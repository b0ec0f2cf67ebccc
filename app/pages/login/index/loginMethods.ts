import type { BindRequired } from '../../../../contract/account';
import type { ApiEnvelope } from '../../../../contract/envelope';
import { platform } from '../../../../platform/current';
import { failureFields } from '../../../api/request/failure';
import { userApi } from '../../../api/userApi';
import { readAppleChallenge, requestAppleAuthorization } from './apple';
import { requestWechatAuthCode } from '../../../utils/login/wechat';
import { recordOf } from '../../../utils/records/fields';

/** Passes an answer on, and ends the login there when nobody waits for it any more. */
export type Step = <Result>(answer: Promise<Result>) => Promise<Result>;

/** A code is good for one try, so each asks for its own. `proof` tells which account a new WeChat user belongs to. */
export async function logInByWechat(step: Step, proof?: { mobile: string; captcha: string }): Promise<ApiEnvelope> {
  const code = await step(requestWechatAuthCode(platform));
  return userApi.wechatLogin(code, proof);
}

export async function logInByApple(step: Step): Promise<ApiEnvelope> {
  const { challengeId, nonce } = readAppleChallenge((await step(userApi.appleChallenge())).data);
  const token = await step(requestAppleAuthorization(nonce, platform.device, platform.native));
  return userApi.appleLogin(challengeId, token);
}

/** What the server said about a refused login; empty when it was not the server that refused. */
export function refusalOf(failure: unknown): { msg: string; isBindRequired: boolean } {
  const { msg, data } = failureFields(failure);
  return {
    msg: typeof msg === 'string' ? msg : '',
    isBindRequired: msg === 'need_bind_mobile' || Boolean(recordOf<BindRequired>(data).bind_required),
  };
}

const passwordLoginTexts: ReadonlyMap<string, string> = new Map([
  ['Account is incorrect', '该手机号还没有注册账号'],
  ['Password is incorrect', '密码错误，请重试'],
  ['Account is locked', '账号已被锁定，请联系客服'],
  ['Please try again after 1 day', '密码错误次数过多，请24小时后再试'],
  ['Invalid parameters', '请输入手机号和密码'],
]);

export function passwordLoginErrorText(failure: unknown): string {
  const { msg } = refusalOf(failure);
  return passwordLoginTexts.get(msg) ?? (msg || '登录失败，请稍后重试');
}

/** Empty where the person called it off, or the request layer has said what the server answered. */
export function appleErrorText(failure: unknown): string {
  const code = failureFields(failure).code;
  if (refusalOf(failure).msg || code === '1001') return '';
  return code === 'apple_unavailable' ? '请在 iOS 13 及以上系统使用 Apple 登录' : 'Apple 登录失败，请重试';
}
