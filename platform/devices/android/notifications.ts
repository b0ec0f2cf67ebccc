/*
 * Answers the app's questions about notification permission and channels from one settings object.
 * Its status is read anew on each call, so a change shows at once in a manager and an activity
 * that already exist. Channels are kept by id as the app created them.
 */
import type {
  AndroidActivity,
  AndroidIntent,
  AndroidNotificationManager,
  NotificationChannel,
} from '../../androidSystem';
import type { NotificationSettings } from '../notificationSettings';

export const POST_NOTIFICATIONS = 'android.permission.POST_NOTIFICATIONS';

const PACKAGE_NAME = 'example.varnelo';
const WITH_PERMISSIONS = 4096;

export class SimulatedChannel implements NotificationChannel {
  constructor(
    private readonly id: string,
    private readonly name: string,
    private readonly importance: number,
  ) {}

  getId = (): string => this.id;
  getName = (): string => this.name;
  getImportance = (): number => this.importance;
}

export class SimulatedIntent implements AndroidIntent {
  readonly extras = new Map<string, string>();

  constructor(readonly action: string) {}

  putExtra = (name: string, value: string): void => void this.extras.set(name, value);
}

export function createNotificationManager(settings: NotificationSettings): AndroidNotificationManager {
  const channels = new Map<string, NotificationChannel>();
  return {
    areNotificationsEnabled: () => settings.status === 'authorized',
    getNotificationChannel(id) {
      const channel = channels.get(id) ?? null;
      return channel && settings.channelsOff ? new SimulatedChannel(id, channel.getName(), 0) : channel;
    },
    createNotificationChannel: (channel) => void channels.set(channel.getId(), channel),
  };
}

/** The one page that it can open is that of the app's notifications. */
export const createActivity = (settings: NotificationSettings): AndroidActivity => ({
  getPackageName: () => PACKAGE_NAME,
  getPackageManager: () => ({
    // The name plays no part, and the permissions are listed only if the bit 4096 is set: flags of
    // 4097 give the list, flags of 0 give null.
    getPackageInfo: (_name, flags) => ({
      requestedPermissions: flags & WITH_PERMISSIONS ? [POST_NOTIFICATIONS] : null,
    }),
  }),
  checkSelfPermission: (name) => (name === POST_NOTIFICATIONS && settings.status === 'authorized' ? 0 : -1),
  startActivity(intent) {
    // The extras are read from the map of `SimulatedIntent`, so the intent must be an instance of
    // that class.
    const { action, extras } = intent as SimulatedIntent;
    const isKnown =
      action === 'android.settings.APP_NOTIFICATION_SETTINGS' &&
      extras.get('android.provider.extra.APP_PACKAGE') === PACKAGE_NAME;
    if (!isKnown) throw new Error(`ActivityNotFoundException: ${action}`);
    void settings.open();
  },
});
