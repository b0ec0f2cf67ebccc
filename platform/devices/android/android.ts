import { remove, save } from '../../browser/fileStore';
import type { Platform } from '../../platform';
import { simulatedPackage } from '../appPackage';
import { createFilePicker } from '../filePicker';
import type { SimulatedDevice } from '../simulatedDevice';
import { createWechat } from '../wechat';
import { createAudioManager } from './audioManager';
import { createFiles, type Disk } from './files';
import { createMicrophone } from './microphone';
import { createAndroidSystem } from './system';

const disk: Disk = {
  write: (path, content) => void save(path, content),
  remove: (path) => void remove(path).catch(() => {}), // What was never finished is not there.
};

/**
 * `&brand=harmony` makes it a phone of another family, `&bare` one that keeps its own classes to itself. `&headset` plugs one in, and with `&call`
 * somebody is on the phone.
 */
export function createAndroid(platform: Platform, options: URLSearchParams): SimulatedDevice {
  const audioManager = createAudioManager({ headset: options.has('headset'), inCall: options.has('call') });
  const plugins: Record<string, unknown> = { varnFilePicker: createFilePicker(platform.files) };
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
      isAppInstalled: () => true,
      wechat: createWechat(platform.ui),
      plugin: (name) => plugins[name],
      ...(!options.has('bare') && {
        android: createAndroidSystem(createFiles(disk), createMicrophone(), audioManager),
      }),
    },
  };
}
