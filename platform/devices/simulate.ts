import { turnScreen } from '../browser/video';
import type { Platform } from '../platform';
import { WECHAT_LINK } from '../wechatLink';
import { createAndroid } from './android/android';
import { showPrivacyPrompt, wasPromptAccepted } from './android/privacyPrompt';
import type { PrivacyPromptSettings } from './android/promptSettings';
import { createIos } from './ios/ios';
import type { SimulatedDevice } from './simulatedDevice';

const devices: Record<string, (platform: Platform, options: URLSearchParams) => SimulatedDevice> = {
  android: createAndroid,
  ios: createIos,
};

/**
 * Puts the system that the address names (`?device=android`, `?device=ios`) below the app, so that the code written for real phones runs, is
 * seen and is tested. Only development and test builds carry this folder. Resolves when the system lets the app start.
 */
export async function simulateDevice(
  platform: Platform,
  options: URLSearchParams,
  privacyPrompt: PrivacyPromptSettings,
): Promise<void> {
  const create = devices[options.get('device') ?? ''];
  if (!create) return;
  const { system, native } = create(platform, options);
  const { device } = platform;
  const { systemInfo, openOutside } = device;
  device.systemInfo = () => ({ ...systemInfo(), ...system });
  device.lockPortrait = () => turnScreen('portrait');
  device.unlockOrientation = () => turnScreen('any');
  device.openOutside = async (url) =>
    url === WECHAT_LINK ? platform.ui.toast({ title: '模拟手机：此时会打开微信' }) : openOutside?.(url);
  platform.native = native;
  if (native.os !== 'Android') return;
  native.privacyPromptAccepted = () => wasPromptAccepted(privacyPrompt);
  await showPrivacyPrompt(privacyPrompt);
}
