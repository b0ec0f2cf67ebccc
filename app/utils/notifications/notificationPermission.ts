import { platform } from '../../../platform/current';
import type { NativeRuntime } from '../../../platform/platform';

/** The one channel of the app's messages. People can switch it off; it is never changed again. */
const messageChannel = { id: 'varn_messages', name: '消息提醒', importance: 3 } as const;

/** Before it, Android knows no channels. */
const FIRST_LEVEL_WITH_CHANNELS = 26;

export interface NotificationPermission {
  /** "authorized" says that the channel is in place, not that notifications are allowed. Never fails. */
  ensureChannel(): Promise<'authorized' | 'unknown' | 'unavailable'>;
}

export function createNotificationPermission(
  native: NativeRuntime | undefined = platform.native,
): NotificationPermission {
  return {
    async ensureChannel() {
      if (native?.os !== 'Android' || !native.android) return 'unavailable';
      try {
        const { android } = native;
        if (android.sdkLevel() < FIRST_LEVEL_WITH_CHANNELS) return 'authorized';
        const manager = android.notificationManager();
        if (!manager.getNotificationChannel(messageChannel.id)) {
          const Channel = android.load('android.app.NotificationChannel');
          manager.createNotificationChannel(
            new Channel(messageChannel.id, messageChannel.name, messageChannel.importance),
          );
        }
        return 'authorized';
      } catch {
        return 'unknown';
      }
    },
  };
}
