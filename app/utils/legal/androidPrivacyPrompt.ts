/*
 * Holds the texts and links of Android's consent prompt as plain data. The online addresses are
 * built while this module loads, and a key that the built-in documents lack throws right there.
 */
import type { PrivacyPromptSettings } from '../../../platform/devices/android/promptSettings';
import { privacyConsentVersion } from '../privacyConsent';
import { onlineProtocolUrl } from './publishedProtocol';

/**
 * A message paragraph is a list of strings and such links. The online and the built-in addresses
 * share these makers, so their labels stay alike.
 */
const agreement = (href: string) => ({ text: '《用户协议》', href });
const policy = (href: string) => ({ text: '《隐私政策》', href });

/** What Android asks by itself before the app's first start. A yes there counts as consent. */
export const androidPrivacyPrompt: PrivacyPromptSettings = {
  version: privacyConsentVersion,
  title: '服务协议和隐私政策',
  message: [
    [
      '欢迎使用Varnelo！请先阅读',
      agreement(onlineProtocolUrl('user_agreement')),
      '和',
      policy(onlineProtocolUrl('privacy_policy')),
      '。同意后才启动账号同步等联网服务。相机、相册和麦克风仅在您主动点击对应功能时说明用途并按需申请，拒绝不影响无关功能。',
    ],
    ['本应用的页面运行时由 Varnelo 自行提供，适用同一份', policy(onlineProtocolUrl('privacy_policy')), '。'],
    ['请自主选择是否同意。'],
    [
      '无法联网时，可阅读内置',
      agreement('/static/legal/agreement.html'),
      '和',
      policy('/static/legal/privacy.html'),
      '。',
    ],
  ],
  acceptText: '同意并继续',
  refuseText: '不同意并退出',
};
