/*
 * Builds the simulated iPhone in two parts: values to lay over the browser's system info, and the
 * native runtime the app calls. The settings page and the permission plugin share one
 * `NotificationSettings`, so an answer given in either is what the other reads next. Besides
 * returning these parts, the call changes `platform` itself at once.
 */
import type { Platform } from '../../platform';
import { simulatedPackage } from '../appPackage';
import { createFilePicker } from '../filePicker';
import { NotificationSettings } from '../notificationSettings';
import type { SimulatedDevice } from '../simulatedDevice';
import { createWechat } from '../wechat';
import { appleLogin } from './appleLogin';
import { createAudioPlayer } from './audioPlayer';
import { createAudioSession } from './audioSession';
import { createNotificationPlugin } from './notificationPlugin';
import { createPageSafeArea } from './pageSafeArea';

/** `&breakAudioAt=0.3` lets every sound from the network break off there, and `&headset` plugs one in. */
export function createIos(platform: Platform, options: URLSearchParams): SimulatedDevice {
  // `false` leaves out the choice that allows notifications but turns off every channel, so
  // `channelsOff` stays false here.
  const notifications = new NotificationSettings(false);
  // Resolves as soon as the page is opened, without waiting for the person to choose.
  platform.device.openAppSettings = async () => void notifications.open();
  /** The app's own plugins, by name. */
  const plugins: Record<string, unknown> = {
    varnAppleLogin: appleLogin,
    varnNotificationPermission: createNotificationPlugin(notifications),
    varnAudioPlayer: createAudioPlayer(Number(options.get('breakAudioAt') ?? Infinity)),
    varnFilePicker: createFilePicker(platform.files),
    varnPageSafeArea: createPageSafeArea(),
  };
  return {
    system: { platform: 'ios', osName: 'ios', osVersion: '18.1', system: 'iOS 18.1', brand: 'apple' },
    native: {
      os: 'iOS',
      ...simulatedPackage(platform.device),
      isAppInstalled: () => true,
      wechat: createWechat(platform.ui),
      // A name that has no plugin gives `undefined`.
      plugin: (name) => plugins[name],
      // Every page draws its own navigation bar.
      windowStyle: () => ({}),
      audioSession: createAudioSession({ headset: options.has('headset') }),
    },
  };
}
