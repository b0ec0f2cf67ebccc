import { expect, it } from 'vitest';
import type { AndroidSystem, NotificationChannel } from '../../../platform/androidSystem';
import { createNotificationManager, SimulatedChannel } from '../../../platform/devices/android/notifications';
import type { NativeRuntime } from '../../../platform/platform';
import { createNotificationPermission } from './notificationPermission';

const ID = 'varn_messages';

function androidPhone(sdkLevel: number, channel?: NotificationChannel) {
  const manager = createNotificationManager();
  if (channel) manager.createNotificationChannel(channel);
  const android = { sdkLevel: () => sdkLevel, notificationManager: () => manager, load: () => SimulatedChannel };
  const native = { os: 'Android', android: android as unknown as AndroidSystem } as NativeRuntime;
  return { native, manager };
}

it('lays the channel of the messages where Android has channels', async () => {
  const { native, manager } = androidPhone(34);
  expect(await createNotificationPermission(native).ensureChannel()).toBe('authorized');
  const channel = manager.getNotificationChannel(ID);
  expect([channel?.getName(), channel?.getImportance()]).toEqual(['消息提醒', 3]);

  const old = androidPhone(25);
  expect(await createNotificationPermission(old.native).ensureChannel()).toBe('authorized');
  expect(old.manager.getNotificationChannel(ID)).toBeNull();
});

it('leaves a channel that was switched off as it is', async () => {
  const { native, manager } = androidPhone(34, new SimulatedChannel(ID, '消息提醒', 0));
  await createNotificationPermission(native).ensureChannel();
  expect(manager.getNotificationChannel(ID)?.getImportance()).toBe(0);
});

it('says so where there is nothing to lay, and where the system fails', async () => {
  expect(await createNotificationPermission({ os: 'iOS' }).ensureChannel()).toBe('unavailable');
  const { native } = androidPhone(34);
  native.android!.notificationManager = () => {
    throw new Error('dead system');
  };
  expect(await createNotificationPermission(native).ensureChannel()).toBe('unknown');
});
