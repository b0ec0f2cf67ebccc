/*
 * Joins the simulated parts into one system, whose `load` finds a class by its full Java name in a
 * merged table. Codec and recorder work on the same files, so a finished recording can be opened
 * for decoding by its path. Manager, activity and permission request share one settings object, so
 * the answer to a prompt shows in all three.
 */
import type { AndroidAudioManager, AndroidClasses, AndroidSystem } from '../../androidSystem';
import { NotificationSettings } from '../notificationSettings';
import { byteClasses } from './bytes';
import { createCodecClasses } from './codec';
import type { AndroidFiles } from './files';
import type { Microphone } from './microphone';
import {
  createActivity,
  createNotificationManager,
  POST_NOTIFICATIONS,
  SimulatedChannel,
  SimulatedIntent,
} from './notifications';
import { createRecorderClasses } from './recorder';

const MICROPHONE = 'android.permission.RECORD_AUDIO';

/** Android 14. */
const SDK_LEVEL = 34;

/** As much of Android as it takes to record a voice, to work on the recording and to announce the app's messages. */
export function createAndroidSystem(
  files: AndroidFiles,
  microphone: Microphone,
  audioManager: AndroidAudioManager,
): Required<AndroidSystem> {
  const classes: AndroidClasses = {
    ...files.classes,
    ...byteClasses,
    ...createCodecClasses(files),
    ...createRecorderClasses(microphone, files),
    'android.app.NotificationChannel': SimulatedChannel,
    'android.content.Intent': SimulatedIntent,
  };
  const notifications = new NotificationSettings();
  const notificationManager = createNotificationManager(notifications);
  const activity = createActivity(notifications);
  const allowsNotifications = async (): Promise<boolean> => {
    await notifications.prompt();
    return notifications.status === 'authorized';
  };
  return {
    load: (name) => classes[name],
    audioManager: () => audioManager,
    notificationManager: () => notificationManager,
    mainActivity: () => activity,
    sdkLevel: () => SDK_LEVEL,
    async requestPermissions(names) {
      // The questions come one after the other, and a refused microphone skips the one about
      // notifications. Names other than these two are not asked about and do not stand in the way.
      const isGranted =
        (!names.includes(MICROPHONE) || (await microphone.request())) &&
        (!names.includes(POST_NOTIFICATIONS) || (await allowsNotifications()));
      // One result covers the whole request: a single refusal puts all names under `denied`.
      return { granted: isGranted ? names : [], denied: isGranted ? [] : names, deniedForGood: [] };
    },
  };
}
