import type { Platform } from '../../platform';
import { simulatedPackage } from '../appPackage';
import type { SimulatedDevice } from '../simulate';
import { createWechat } from '../wechat';

/** `&brand=harmony` makes it a phone of another family. */
export function createAndroid(platform: Platform, options: URLSearchParams): SimulatedDevice {
  return {
    system: {
      platform: 'android',
      osName: 'android',
      osVersion: '14',
      system: 'Android 14',
      brand: options.get('brand') ?? 'simulated',
    },
    native: {
      os: 'Android',
      ...simulatedPackage(platform.device),
      privacyPromptAccepted: () => true,
      isAppInstalled: () => true,
      wechat: createWechat(platform.ui),
    },
  };
}
