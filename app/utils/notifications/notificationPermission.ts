/*
 * Reads the system's notification permission, asks for it, lays the message channel and opens the
 * settings page, answering with fixed statuses instead of failing. The factory takes the current
 * device and the iOS plugin and hands them to the module, which keeps no status between calls. On
 * iOS, reads and requests go to the plugin under a time limit. On Android, work passes through one
 * gate that checks the system and its level and turns exceptions into "unknown".
 */
import { platform } from '../../../platform/current';
import type { AndroidSystem } from '../../../platform/androidSystem';
import type { Device, NativeRuntime } from '../../../platform/platform';
import { withinOr } from '../async/within';

/**
 * The keys are the statuses themselves: the type and the check of foreign answers both follow from
 * them, so a new key is accepted everywhere at once.
 */
const statusTexts = {
  authorized: '系统通知已开启',
  provisional: '系统仅允许静默通知，请到设置调整',
  ephemeral: '系统通知仅临时授权',
  denied: '系统通知未开启',
  'not determined': '尚未申请系统通知权限',
  'config error': '当前安装包缺少通知权限，请更新 App',
  'channel blocked': '消息通知类别已关闭',
  unknown: '暂时无法读取系统通知状态',
  unavailable: '请在手机 App 中管理系统通知',
} as const;

export type NotificationPermissionStatus = keyof typeof statusTexts;

/**
 * Looks at own keys only; an inherited name such as "toString" would otherwise pass and have no
 * proper text.
 */
const readStatus = (value: unknown): NotificationPermissionStatus =>
  typeof value === 'string' && Object.hasOwn(statusTexts, value) ? (value as NotificationPermissionStatus) : 'unknown';

export const notificationPermissionText = (status: unknown): string => statusTexts[readStatus(status)];

/** The one channel of the app's messages. People can switch it off; it is never changed again. */
const messageChannel = { id: 'varn_messages', name: '消息提醒', importance: 3 } as const;

const POST_NOTIFICATIONS = 'android.permission.POST_NOTIFICATIONS';
/**
 * Without this flag Android leaves requestedPermissions null, and isUndeclared would take the
 * package for one lacking the permission.
 */
const WITH_PERMISSIONS = 4096;

/** The levels of Android from which there is one switch for an app, are channels, and is a permission to ask for. */
const firstLevelWith = { appSwitch: 24, channels: 26, permission: 33 } as const;

/**
 * Also limits how long a person's answer to the prompt is awaited; after that, request() reports
 * the status as it stands.
 */
const WAIT_MS = 15_000;

type PluginCall = (answer: (status: unknown) => void) => void;

interface NotificationPlugin {
  readNotificationAuthorizationByJs?: PluginCall;
  requestNotificationAuthorizationByJs?: PluginCall;
}

/** None of these ever fails, and each asks the system afresh. */
interface NotificationPermission {
  read(): Promise<NotificationPermissionStatus>;
  /** Asks where the system lets it, and answers with the status afterwards. */
  request(): Promise<NotificationPermissionStatus>;
  /** "authorized" says that the channel is in place, not that notifications are allowed. */
  ensureChannel(): Promise<'authorized' | 'unknown' | 'unavailable'>;
  /** Whether a page of the system's settings was opened. */
  openSettings(): Promise<boolean>;
}

interface Phone {
  api: Pick<Device, 'notificationAuthorization' | 'openAppSettings'>;
  native: NativeRuntime | undefined;
  iosRead?: PluginCall | undefined;
  iosRequest?: PluginCall | undefined;
  /** Milliseconds. */
  timeout?: number;
}

/**
 * The plugin's methods are bound because they are later called on their own. Where the plugin or a
 * method is absent, undefined is passed on and the iOS answer becomes "config error".
 */
export function createNotificationPermission(): NotificationPermission {
  const { native, device } = platform;
  const plugin = native?.plugin?.('varnNotificationPermission') as NotificationPlugin | undefined;
  return notificationPermissionModule({
    api: device,
    native,
    iosRead: plugin?.readNotificationAuthorizationByJs?.bind(plugin),
    iosRequest: plugin?.requestNotificationAuthorizationByJs?.bind(plugin),
  });
}

export function notificationPermissionModule(phone: Phone): NotificationPermission {
  const { api, native, timeout = WAIT_MS } = phone;

  /** A prompt or a plugin may never answer. */
  function wait<Result>(work: () => Promise<Result>, late: Result, failed: Result): Promise<Result> {
    // The inner async function turns an immediate throw into a rejection, so both kinds of failure
    // end as `failed`.
    const answer = (async () => work())().catch(() => failed);
    return withinOr(timeout, answer, () => late);
  }

  async function askPlugin(call: PluginCall | undefined): Promise<NotificationPermissionStatus> {
    // The promise's own resolve serves as the plugin's callback, so only the first answer counts
    // and a throw becomes "config error".
    return call ? wait(() => new Promise(call).then(readStatus), 'unknown', 'config error') : 'config error';
  }

  async function onAndroid<Status>(work: (android: AndroidSystem, level: number) => Status | Promise<Status>) {
    if (native?.os !== 'Android') return 'unavailable';
    try {
      // A missing level becomes NaN and fails the integer check, so no work runs on a level that
      // can't be compared.
      const level = Number(native.android?.sdkLevel());
      if (!native.android || !Number.isInteger(level) || level <= 0) throw new Error('android_sdk_unavailable');
      // The await matters: without it a rejection of the work would slip past this catch.
      return await work(native.android, level);
    } catch {
      return 'unknown';
    }
  }

  function readAndroid(android: AndroidSystem, level: number): NotificationPermissionStatus {
    if (isUndeclared(android, level)) return 'config error';
    if (level < firstLevelWith.appSwitch) return readStatus(api.notificationAuthorization?.());
    const manager = android.notificationManager();
    // Comes before the channel check, so an app that is switched off reads "denied" even if its
    // channel is off too.
    if (!manager.areNotificationsEnabled()) return 'denied';
    const channel = level >= firstLevelWith.channels ? manager.getNotificationChannel(messageChannel.id) : null;
    // Without a channel, or below level 26, the comparison is undefined against 0, which gives
    // "authorized".
    return channel?.getImportance() === 0 ? 'channel blocked' : 'authorized';
  }

  async function requestOnAndroid(android: AndroidSystem, level: number): Promise<NotificationPermissionStatus> {
    if (isUndeclared(android, level)) return 'config error';
    // Goes through onAndroid again so that a failure here ends as an ignored "unknown" and the
    // prompt still follows.
    await onAndroid(layChannel);
    // Android reports a granted permission as 0, so a person who has already agreed isn't prompted
    // again.
    if (level >= firstLevelWith.permission && android.mainActivity().checkSelfPermission(POST_NOTIFICATIONS) !== 0) {
      // The outcome is dropped on purpose: answered, late or failed, the status is then read from
      // the system.
      await wait(async () => android.requestPermissions?.([POST_NOTIFICATIONS]), undefined, undefined);
    }
    return readAndroid(android, level);
  }

  return {
    read: () => (native?.os === 'iOS' ? askPlugin(phone.iosRead) : onAndroid(readAndroid)),
    request: () => (native?.os === 'iOS' ? askPlugin(phone.iosRequest) : onAndroid(requestOnAndroid)),
    ensureChannel: () => onAndroid(layChannel),
    async openSettings() {
      if (!native) return false;
      // Compares with true because "unavailable" and "unknown" are truthy strings. Those, and
      // false from levels below 26, lead on to the device API.
      if ((await onAndroid(openAndroidSettings)) === true) return true;
      return wait(async () => (await api.openAppSettings?.().then(() => true)) ?? false, false, false);
    },
  };
}

/** A package that doesn't list the permission can never be granted it. */
function isUndeclared(android: AndroidSystem, level: number): boolean {
  if (level < firstLevelWith.permission) return false;
  const activity = android.mainActivity();
  const installed = activity.getPackageManager().getPackageInfo(activity.getPackageName(), WITH_PERMISSIONS);
  // A null list gives undefined, which is negated to true: undeclared.
  return !installed.requestedPermissions?.includes(POST_NOTIFICATIONS);
}

function layChannel(android: AndroidSystem, level: number): 'authorized' {
  const manager = android.notificationManager();
  // An existing channel is left alone, even one switched off. The class is loaded only from level
  // 26, where Android first has it.
  if (level >= firstLevelWith.channels && !manager.getNotificationChannel(messageChannel.id)) {
    const Channel = android.load('android.app.NotificationChannel');
    manager.createNotificationChannel(new Channel(messageChannel.id, messageChannel.name, messageChannel.importance));
  }
  return 'authorized';
}

function openAndroidSettings(android: AndroidSystem, level: number): boolean {
  // Tells openSettings to try the device's own call instead.
  if (level < firstLevelWith.channels) return false;
  const activity = android.mainActivity();
  const Intent = android.load('android.content.Intent');
  const intent = new Intent('android.settings.APP_NOTIFICATION_SETTINGS');
  intent.putExtra('android.provider.extra.APP_PACKAGE', activity.getPackageName());
  activity.startActivity(intent);
  return true;
}
