// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { createNotificationPlugin } from '../../../../platform/devices/ios/notificationPlugin';
import { NotificationSettings } from '../../../../platform/devices/notificationSettings';
import { newApp, openApp } from '../../../testing/openApp';

const PAGE = '/pages/profile/notify-settings';

it('saves switches and a quiet time across midnight, and nothing below a master switch that is off', async () => {
  const app = await openApp(PAGE);
  expect(app.text()).toContain('请在手机 App 中管理系统通知');
  await app.tap('开启免打扰时段');
  await app.tap('设置免打扰时段，当前22:30 – 08:00');
  // One answer for each tap on 开始时间. 08:00 equals the end and is refused with a toast; 23:15 is
  // later than the end of 08:00 and is still accepted, because the quiet time may run past
  // midnight.
  app.phone.pickerAnswers.push(['08', '00'], ['23', '15']);
  await app.tap('开始时间');
  await app.tap('保存');
  expect(app.phone.toasts).toEqual(['开始时间和结束时间不能相同']);
  await app.tap('开始时间');
  await app.tap('保存');
  await app.tap('允许接收消息通知');
  // The master switch went off one step before, so this tap must change nothing: `official_reply`
  // stays 1 below.
  await app.tap('官方回复');
  expect(app.server.house.messageSettings.of(app.learner.id, 'notification')).toEqual({
    allow_notification: 0,
    official_reply: 1,
    official_notice: 1,
    dnd_enabled: 1,
    dnd_start: '23:15',
    dnd_end: '08:00',
  });
});

/**
 * The native platform has to be in place before the page opens, since the page reads the
 * permission from it. `system` is handed back so that a test can change the phone's side.
 */
async function onIos() {
  const app = await newApp();
  const system = new NotificationSettings(false);
  app.phone.platform.native = { os: 'iOS', plugin: () => createNotificationPlugin(system) };
  await app.open(PAGE);
  return { app, system };
}

it('asks for the permission, leads on to the settings after a refusal, and reads it again on return', async () => {
  const { app, system } = await onIos();
  expect(app.text()).toContain('尚未申请系统通知权限');
  // The first answer refuses, the second accepts the offer to go to the settings.
  app.phone.modalAnswers.push(false, true);
  await app.tap('设置');
  expect(app.phone.modals.at(-1)?.confirmText).toBe('前往设置');
  expect(app.phone.toasts).toEqual(['系统通知未开启', '请在手机系统设置中打开Varnelo通知']);

  // The learner grants the permission outside the app; only the return to the foreground makes the
  // page read it again.
  await app.setForeground(false);
  system.status = 'authorized';
  await app.setForeground(true);
  expect(app.text()).toContain('系统通知已开启');
});

it('says nothing of an answer to the prompt that comes after the page was left', async () => {
  const { app, system } = await onIos();
  let answer = (): void => {};
  // Keeps the prompt open until `answer` is called, which happens after the page was left.
  system.prompt = () => new Promise((resolve) => (answer = resolve));
  await app.tap('设置');
  await app.pressBack();
  answer();
  await app.settle();
  expect(app.phone.toasts).toEqual([]);
});
