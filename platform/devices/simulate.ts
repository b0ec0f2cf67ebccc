import type { NativeRuntime, Platform, SystemInfo } from '../platform';
import { WECHAT_LINK } from '../wechatLink';
import { createAndroid } from './android/android';
import { createIos } from './ios/ios';

/** What a simulated system changes about the phone that the browser makes. */
export interface SimulatedDevice {
  system: Pick<SystemInfo, 'platform' | 'osName' | 'osVersion' | 'system' | 'brand'>;
  native: NativeRuntime;
}

const devices: Record<string, (platform: Platform, options: URLSearchParams) => SimulatedDevice> = {
  android: createAndroid,
  ios: createIos,
};

/**
 * Puts the system that the address names (`?device=android`, `?device=ios`) below the app, so that the code written for real phones runs, is
 * seen and is tested. Only development and test builds carry this folder.
 */
export function simulateDevice(platform: Platform, options: URLSearchParams): void {
  const create = devices[options.get('device') ?? ''];
  if (!create) return;
  const { system, native } = create(platform, options);
  const { device } = platform;
  const { systemInfo, openOutside } = device;
  device.systemInfo = () => ({ ...systemInfo(), ...system });
  device.vibrate = () => void navigator.vibrate?.(12);
  device.openOutside = async (url) =>
    url === WECHAT_LINK ? platform.ui.toast({ title: '模拟手机：此时会打开微信' }) : openOutside?.(url);
  platform.native = native;
}
