/*
 * Runs the notification permission module against a simulated Android phone, and against bare iOS
 * and browser setups. Each Android case builds a phone at one system level, may alter its
 * settings, then compares what the module answers with what the simulated manager and dialogs
 * recorded. The later cases cover prompts and plugins that stay silent, fail or are absent.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import type { AndroidSystem } from '../../../platform/androidSystem';
import { usePlatform } from '../../../platform/current';
import {
  createActivity,
  createNotificationManager,
  SimulatedChannel,
  SimulatedIntent,
} from '../../../platform/devices/android/notifications';
import { NotificationSettings } from '../../../platform/devices/notificationSettings';
import { createFakePhone } from '../../../platform/fake/fakePlatform';
import { notificationPermissionModule } from './notificationPermission';

const ID = 'varn_messages';

/**
 * Manager, activity and prompt share one settings object, so an answer to the prompt shows up in
 * the next read.
 */
function androidPhone(sdkLevel: number, state: Partial<NotificationSettings> = {}) {
  const phone = createFakePhone();
  usePlatform(phone.platform);
  const settings = Object.assign(new NotificationSettings(), state);
  const manager = createNotificationManager(settings);
  const activity = createActivity(settings);
  const android = {
    sdkLevel: () => sdkLevel,
    notificationManager: () => manager,
    mainActivity: () => activity,
    load: (name: string) => (name.endsWith('Intent') ? SimulatedIntent : SimulatedChannel),
    requestPermissions: () => settings.prompt(),
  } as unknown as AndroidSystem;
  // Differs from the statuses the cases put into the settings, so a "provisional" result proves
  // that the answer came from this call.
  const api = { notificationAuthorization: () => 'provisional' };
  const permission = notificationPermissionModule({ api, native: { os: 'Android', android } });
  return { phone, android, manager, activity, permission };
}

/**
 * Restores real timers when the test ends, even a failed one, so that later tests don't stand
 * still.
 */
function holdTime(): void {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
}

it('lays the channel of the messages where Android has channels', async () => {
  const { permission, manager } = androidPhone(34);
  expect(await permission.ensureChannel()).toBe('authorized');
  const channel = manager.getNotificationChannel(ID);
  expect([channel?.getName(), channel?.getImportance()]).toEqual(['消息提醒', 3]);

  // Level 25 lies below 26, the first with channels: the answer is still "authorized", yet nothing
  // is created.
  const old = androidPhone(25);
  expect(await old.permission.ensureChannel()).toBe('authorized');
  expect(old.manager.getNotificationChannel(ID)).toBeNull();
});

it('leaves a channel that was switched off as it is', async () => {
  const { permission, manager } = androidPhone(34);
  // Importance 0 is a channel switched off. Were it laid anew, the importance would be 3.
  manager.createNotificationChannel(new SimulatedChannel(ID, '消息提醒', 0));
  await permission.ensureChannel();
  expect(manager.getNotificationChannel(ID)?.getImportance()).toBe(0);
});

// A switched-off app outranks a blocked channel, level 25 ignores channels, level 23 asks the
// device API, and level 0 is refused as no valid level.
it.each([
  [34, { status: 'authorized' }, 'authorized'],
  [34, { status: 'authorized', channelsOff: true }, 'channel blocked'],
  [34, { status: 'denied', channelsOff: true }, 'denied'],
  [25, { status: 'authorized', channelsOff: true }, 'authorized'],
  [23, { status: 'denied' }, 'provisional'],
  [0, { status: 'authorized' }, 'unknown'],
] as const)('Android of level %i with %o is %s', async (level, state, status) => {
  const { permission } = androidPhone(level, state);
  // A channel that doesn't exist can't read as blocked, so it is laid before the status is read.
  await permission.ensureChannel();
  expect(await permission.read()).toBe(status);
});

it.each([
  { level: 34, allows: true, prompts: 1, status: 'authorized' },
  { level: 34, allows: false, prompts: 1, status: 'denied' },
  { level: 32, allows: true, prompts: 0, status: 'denied' },
])('asking on level $level shows $prompts prompts and ends as $status', async ({ level, allows, prompts, status }) => {
  const { permission, phone, manager } = androidPhone(level);
  // The answer must be queued before the request. At level 32 no prompt opens, it stays unused and
  // the status remains "denied".
  phone.modalAnswers.push(allows);
  expect(await permission.request()).toBe(status);
  expect(phone.modals).toHaveLength(prompts);
  // Holds after a refusal too, because the channel is laid before the prompt.
  expect(manager.getNotificationChannel(ID)).not.toBeNull();
});

it('neither asks nor lays a channel for a package that does not declare the permission', async () => {
  const { permission, activity, manager } = androidPhone(33);
  // A null list counts as not declaring the permission. The module gets this same activity object,
  // so replacing its method here takes effect.
  activity.getPackageManager = () => ({ getPackageInfo: () => ({ requestedPermissions: null }) });
  expect([await permission.read(), await permission.request()]).toEqual(['config error', 'config error']);
  expect(manager.getNotificationChannel(ID)).toBeNull();
});

it('does not wait for ever for a prompt or a plugin', async () => {
  holdTime();
  const { permission, android } = androidPhone(34);
  android.requestPermissions = () => new Promise(() => {});
  const ios = notificationPermissionModule({ api: {}, native: { os: 'iOS' }, iosRead: () => {} });
  // Both calls begin before the clock moves, so one step of 15 seconds ends both waits.
  const answers = Promise.all([permission.request(), ios.read()]);
  await vi.advanceTimersByTimeAsync(15_000);
  // After the silent prompt the status is read again and is still "denied"; a silent plugin leaves
  // nothing to read, hence "unknown".
  expect(await answers).toEqual(['denied', 'unknown']);
});

// "toString" is a name that every object inherits, so it shows that only the listed statuses are
// accepted.
it.each([
  ['answers', (answer: (status: string) => void) => answer('ephemeral'), 'ephemeral'],
  ['answers nonsense', (answer: (status: string) => void) => answer('toString'), 'unknown'],
  ['throws', () => JSON.parse('{'), 'config error'],
  ['is missing', undefined, 'config error'],
])('an iOS plugin that %s', async (_case, iosRequest, status) => {
  const permission = notificationPermissionModule({ api: {}, native: { os: 'iOS' }, iosRequest });
  expect([await permission.request(), await permission.ensureChannel()]).toEqual([status, 'unavailable']);
});

it('says whether a page of the settings was opened, and does nothing in a browser', async () => {
  const onIos = (openAppSettings: () => Promise<void>) =>
    notificationPermissionModule({ api: { openAppSettings }, native: { os: 'iOS' } }).openSettings();
  // Level 26 opens the page by an intent. Level 25 falls back to the device API, which has no such
  // call here.
  expect(await androidPhone(26).permission.openSettings()).toBe(true);
  expect(await androidPhone(25).permission.openSettings()).toBe(false);
  expect([await onIos(async () => {}), await onIos(() => Promise.reject(new Error('no')))]).toEqual([true, false]);

  // The API could open settings here, but without a native runtime it isn't asked.
  const browser = notificationPermissionModule({ api: { openAppSettings: async () => {} }, native: undefined });
  expect([await browser.read(), await browser.request(), await browser.openSettings()]).toEqual([
    'unavailable',
    'unavailable',
    false,
  ]);
});
