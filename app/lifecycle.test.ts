/*
 * Plays the app's life on a fake phone: each test launches it, calls the lifecycle handlers as the
 * platform would, and reads from the phone's requests and storage what they did. The phone
 * outlives a launch, but the modules do not. Timers are fake, so work that was started shows up
 * only after settle or after the clock is moved.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { createFakePhone, type FakePhone } from '../platform/fake/fakePlatform';

let phone: FakePhone;

/** Another process: what an app remembers of itself is gone, what the phone keeps is not. */
async function launch() {
  // lifecycle.ts keeps in module variables whether the startup tasks have run. Without the reset a
  // second test would find them done. The imports must follow it, and they share one new set of
  // modules, so accept reaches the listeners that onLaunch adds.
  vi.resetModules();
  const { usePlatform } = await import('../platform/current');
  usePlatform(phone.platform);
  const { appLifecycle } = await import('./lifecycle');
  const consent = await import('./utils/privacyConsent');
  return { app: appLifecycle, accept: () => consent.acceptPrivacyConsent() };
}

/**
 * Runs what is due now and lets promises finish, without reaching the later timers.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);
const paths = () => phone.requests.map((request) => request.path);

beforeEach(() => {
  vi.useFakeTimers();
  phone = createFakePhone();
  phone.platform.storage.set('app_privacy_consent_version', '20261029-sdk-disclosure-v1');
  phone.platform.storage.set('token', 'token-1');
  phone.platform.storage.set('userInfo', { id: 7 });
  phone.answer('/user/index', { userinfo: { id: 7, nickname: '小林' } });
  phone.answer('/leaderboard/preview', {});
  phone.answer('/support/unreadCount', {});
  phone.answer('/app_update/check', { update_available: 0 });
  // Vitest runs a function returned from beforeEach as the clean-up after the test.
  return () => vi.useRealTimers();
});

it('asks once who the learner is, however often the app comes to the front', async () => {
  const { app } = await launch();
  app.onLaunch();
  app.onShow();
  await settle();
  app.onHide();
  // The first request has been answered by now, so it no longer holds back another; only the
  // verified identity does.
  app.onShow();
  await settle();
  expect(paths().filter((path) => path === '/user/index')).toHaveLength(1);
  expect(paths()).toContain('/leaderboard/preview');
});

it('asks nobody anything before there is consent, and starts when it is given', async () => {
  phone.platform.storage.remove('app_privacy_consent_version');
  phone.platform.nav.relaunch = async () => {};
  const { app, accept } = await launch();
  app.onLaunch();
  app.onShow();
  app.onHide();
  app.onShow();
  await settle();
  expect(phone.requests).toEqual([]);
  // Calls the startup tasks through the listener from onLaunch. They run only with the app in
  // front, which the last onShow has seen to.
  accept();
  await settle();
  expect(paths().filter((path) => path === '/user/index')).toHaveLength(1);
});

it.each([
  ['an installed app', { os: 'Android', appPackage: () => ({ id: 'app.x', versionName: '1', versionCode: '1' }) }, 1],
  ['a browser', undefined, 0],
] as const)('looks for an update of %s a moment after the start', async (_kind, native, checks) => {
  // The mere presence of native decides whether the update timer is set.
  if (native) Object.assign(phone.platform, { native });
  phone.systemInfo.platform = 'android';
  const { app } = await launch();
  app.onLaunch();
  app.onShow();
  await vi.advanceTimersByTimeAsync(1799);
  expect(phone.asked('/app_update/check')).toHaveLength(0);
  // Completes the 1800 ms delay. The check is loaded by a dynamic import, which has to finish
  // before its request can appear.
  vi.advanceTimersByTime(1);
  await vi.dynamicImportSettled();
  await settle();
  expect(phone.asked('/app_update/check')).toHaveLength(checks);
});

it('keeps for the support what went wrong', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { app } = await launch();
  app.onError(new Error('broken'));
  app.onUnhandledRejection('refused');
  // The query is cut off before storing, so the token does not end up in the diagnostics.
  app.onPageNotFound('pages/none?token=1');
  expect(phone.platform.storage.get('runtime_diagnostics_v1')).toMatchObject([
    { type: 'js_error', message: 'broken' },
    { type: 'unhandled_rejection', message: 'refused' },
    { type: 'page_not_found', message: '', detail: 'pages/none' },
  ]);
});
