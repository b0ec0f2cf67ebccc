/*
 * Plays the whole update through on a fake phone: a server answer, a screen that records what is
 * drawn, and an installer whose steps can be made to fail. Before each test the phone has version
 * 7 and the server offers 9; fake timers then move the promises and the long timeouts along. A
 * check with a dialog ends only when its last dialog is answered, and the module remembers a
 * running check across tests. So a test that opens a dialog has to tap its way to the end, or the
 * next one is told that a check is already going on.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type FakePhone, offline, refuse } from '../../../platform/fake/fakePlatform';
import type { NativeView, PackageInstaller, Shape, TransferProgress } from '../../../platform/platform';
import { newPhone } from '../../testing/openPage';
import { checkHotUpdate } from './checkHotUpdate';

/**
 * 40 hex digits, the length of a SHA-1. The offer has them in upper case and the installer in
 * lower case, so the two match only after folding.
 */
const SHA1 = 'ab'.repeat(20);
/**
 * The address has its extension in upper case and a query behind it, yet the file has to be saved
 * as .wgt. The size is exactly 1.0 MB.
 */
const offer = {
  update_available: 1,
  version_code: 9,
  version_name: '1.1',
  release_notes: '更快',
  force_update: 0,
  package_url: 'https://a.example/next.WGT?v=9',
  package_size: 1_048_576,
  package_sha1: SHA1.toUpperCase(),
};

/** The screen of the update: what it says now, and where the finger goes for it. */
function createScreen() {
  // Grows with every draw until the next clear, so text() also finds what a later progress step
  // has painted over.
  let drawn: Shape[] = [];
  let tapped: Parameters<NativeView['onTap']>[0] = null;
  const screen = {
    isOpen: false,
    view: {
      draw: (shapes) => void drawn.push(...shapes),
      clear: () => void (drawn = []),
      show: () => void (screen.isOpen = true),
      hide: () => void (screen.isOpen = false),
      close: () => {},
      onTap: (listener) => void (tapped = listener),
    } satisfies NativeView,
    text: () => drawn.map((shape) => (shape.kind === 'text' ? shape.text : '')).join(' '),
    async tap(label: string) {
      // The first text with this label, whose box is as wide as its button. The later button
      // begins at 48 and is 104 wide, so the tap lands at x = 100.
      const button = drawn.find((shape) => shape.kind === 'text' && shape.text === label);
      if (!button) throw new Error(`There is no "${label}" on: ${screen.text()}`);
      tapped?.({ x: button.x + button.width / 2, y: button.y + button.height / 2 });
      await vi.advanceTimersByTimeAsync(0);
    },
  };
  return screen;
}

/** Every step succeeds unless a test says otherwise. */
const createInstaller = () =>
  ({
    download: vi.fn<PackageInstaller['download']>(() => ({
      result: Promise.resolve({ statusCode: 200, path: 'next.wgt' }),
      abort: () => {},
      onProgress: () => {},
    })),
    fileInfo: vi.fn(async (_address: string) => ({ size: offer.package_size, sha1: SHA1 })),
    install: vi.fn(async (_path: string) => {}),
    remove: vi.fn(async (_path: string) => {}),
    restart: vi.fn(),
  }) satisfies PackageInstaller;

/**
 * Never settles, so only a timeout can end the step that waits for it.
 */
const never = () => new Promise<never>(() => {});

let phone: FakePhone;
let screen: ReturnType<typeof createScreen>;
let installer: ReturnType<typeof createInstaller>;

beforeEach(() => {
  vi.useFakeTimers();
  phone = newPhone({ token: '' });
  screen = createScreen();
  installer = createInstaller();
  phone.systemInfo = { ...phone.systemInfo, platform: 'Android' };
  phone.platform.native = {
    os: 'Android',
    appPackage: () => ({ id: 'app.varnelo', versionName: '1.0', versionCode: '7' }),
    installer,
    createView: () => screen.view,
    // Has no scheme, so the code under test has to put the one for files in front before it asks
    // for size and hash.
    resolvePath: (path) => `/data/${path}`,
  };
  phone.answer('/app_update/check', offer);
});
afterEach(() => vi.useRealTimers());

/** Until the offer is on the screen, or the check has ended without one. */
async function check() {
  const result = checkHotUpdate();
  await vi.advanceTimersByTimeAsync(0);
  // An async function that returns a promise waits for it, so this suits checks that end without a
  // dialog. Tests that tap buttons call checkHotUpdate themselves.
  return result;
}

// After the install 9 is stored, and the higher of 7 and 9 counts. The last check therefore finds
// that the offer of 9 is not newer.
it('downloads, verifies and installs what the learner agreed to, and restarts', async () => {
  const result = checkHotUpdate();
  await vi.advanceTimersByTimeAsync(0);
  expect(phone.requests[0]?.url).toMatch(/check\?app_id=app\.varnelo&platform=android&version_code=7$/);
  expect(screen.text()).toMatch(/v1\.1 更快 .*更新包 1\.0 MB/);
  // The first check still waits for an answer to its dialog, which keeps the second one out.
  expect(await checkHotUpdate()).toEqual({ skipped: 'already_checking' });

  await screen.tap('立即更新');
  expect(installer.download.mock.calls[0]?.[0].path).toMatch(/^_downloads\/app-hot-update\/\d+-[0-9a-f]+\.wgt$/);
  expect(installer.fileInfo).toHaveBeenCalledWith('file:///data/next.wgt');
  expect(installer.remove).toHaveBeenCalledWith('next.wgt');
  expect(installer.restart).not.toHaveBeenCalled();
  await screen.tap('立即重启');
  expect(await result).toEqual({ updateAvailable: true, installed: true });
  expect(installer.restart).toHaveBeenCalledOnce();

  // The phone still tells the version that came from the store.
  expect(await check()).toEqual({ updateAvailable: false });
});

describe('without a word', () => {
  it.each<[string, () => unknown, unknown]>([
    ['there is no consent', () => phone.platform.storage.remove('app_privacy_consent_version'), undefined],
    ['it runs in a browser', () => delete phone.platform.native, { error: 'runtime_unavailable', silent: true }],
    [
      'the server cannot be reached',
      () => phone.answer('/app_update/check', offline()),
      { error: 'request:fail', silent: true },
    ],
    ['the server refuses', () => phone.answer('/app_update/check', refuse('busy')), { error: 'busy', silent: true }],
    [
      'there is nothing newer',
      () => phone.answer('/app_update/check', { ...offer, version_code: 7 }),
      { updateAvailable: false },
    ],
    [
      'nothing is offered',
      () => phone.answer('/app_update/check', { ...offer, update_available: 0 }),
      { updateAvailable: false },
    ],
    [
      'the phone draws no views',
      () => delete phone.platform.native?.createView,
      { updateAvailable: true, skipped: 'custom_overlay_unavailable' },
    ],
    [
      'a developer started the app',
      () => (phone.platform.native!.appPackage = () => ({ id: 'debug', versionName: '', versionCode: '7' })),
      { skipped: 'debug_runtime' },
    ],
    ['the system is another one', () => (phone.systemInfo.platform = 'web'), { skipped: 'unsupported_platform' }],
  ])('it ends when %s', async (_case, arrange, result) => {
    // Changes one thing about the working phone of beforeEach, so the result belongs to that
    // change alone.
    arrange();
    expect(await check()).toEqual(result);
    expect(screen.isOpen).toBe(false);
    expect(phone.toasts).toEqual([]);
  });
});

it('can be put off, unless it is forced', async () => {
  const result = checkHotUpdate();
  await vi.advanceTimersByTimeAsync(0);
  await screen.tap('稍后再说');
  expect(await result).toEqual({ updateAvailable: true, accepted: false });
  expect(screen.isOpen).toBe(false);

  phone.answer('/app_update/check', { ...offer, force_update: 1 });
  void checkHotUpdate();
  await vi.advanceTimersByTimeAsync(0);
  expect(screen.text()).not.toContain('稍后再说');
  await screen.tap('立即更新');
  // Ends the forced update as well, which frees the module for the next test.
  await screen.tap('立即重启');
});

const badPackage = '更新包校验失败，已停止安装。';
const badNetwork = '请检查网络后重试，当前版本仍可正常使用。';
/**
 * Returns a function because the table of cases is built before beforeEach has made an installer;
 * the mock is changed only when the case runs.
 */
const info = (changes: object) => () =>
  installer.fileInfo.mockResolvedValue({ size: offer.package_size, sha1: SHA1, ...changes });
const withOffer = (changes: object) => () => phone.answer('/app_update/check', { ...offer, ...changes });
const download = (result: ReturnType<PackageInstaller['download']>['result']) => () =>
  installer.download.mockReturnValue({ result, abort: () => {}, onProgress: () => {} });

describe('a failure is told, leaves the old version alone and removes the file', () => {
  // Each row gives the error, what brings it about, the words on the screen and the milliseconds
  // until they appear. Waits other than 0 equal the timeout of the step. In the first row .wgt
  // stands only in the query, which does not count as an extension.
  it.each<[string, () => unknown, string, number]>([
    ['update_download_invalid_package', withOffer({ package_url: 'https://a.example/next?file=.wgt' }), badNetwork, 0],
    ['update_download_failed_404', download(Promise.resolve({ statusCode: 404, path: '' })), badNetwork, 0],
    ['update_download_timeout', download(never()), badNetwork, 900_000],
    ['update_path_invalid', () => Object.assign(phone.platform.native!, { resolvePath: () => '' }), badPackage, 0],
    ['update_size_invalid', info({ size: NaN }), badPackage, 0],
    ['update_size_mismatch', info({ size: 3 }), badPackage, 0],
    ['update_hash_invalid', info({ sha1: '' }), badPackage, 0],
    ['update_hash_mismatch', info({ sha1: 'cd'.repeat(20) }), badPackage, 0],
    ['update_hash_mismatch', withOffer({ package_sha1: '' }), badPackage, 0],
    [
      'update_verify_timeout',
      () => installer.fileInfo.mockImplementation(never),
      '更新包校验超时，请重新尝试。',
      300_000,
    ],
    [
      'no room',
      () => installer.install.mockRejectedValue(new Error('no room')),
      '安装失败，请重新尝试；当前版本仍可正常使用。',
      0,
    ],
    [
      'update_install_timeout',
      () => installer.install.mockImplementation(never),
      '安装等待超时，请重新尝试；当前版本仍可正常使用。',
      180_000,
    ],
  ])('%s', async (error, arrange, message, milliseconds) => {
    arrange();
    const result = checkHotUpdate();
    await vi.advanceTimersByTimeAsync(0);
    await screen.tap('立即更新');
    await vi.advanceTimersByTimeAsync(milliseconds);
    expect(screen.text()).toContain(message);
    // Errors of the download come before a path is known, so there is nothing to remove; after
    // that the file is removed exactly once.
    const hadFile = !error.startsWith('update_download');
    expect(installer.remove).toHaveBeenCalledTimes(Number(hadFile));

    await screen.tap('稍后再说');
    expect(await result).toEqual({ error });
    // The version is stored only after an install, so the same offer can come up again at the next
    // check.
    expect(phone.platform.storage.get('app_hot_update_version_code')).toBeUndefined();
    expect(installer.restart).not.toHaveBeenCalled();
  });
});

it('shows how far the download is, and nothing of one that was given up', async () => {
  const report = { now: (_: TransferProgress) => {} };
  const abort = vi.fn();
  installer.download.mockReturnValue({
    result: never(),
    abort,
    onProgress: (listener) => (report.now = listener),
  });
  void checkHotUpdate();
  await vi.advanceTimersByTimeAsync(0);
  await screen.tap('立即更新');
  report.now({ percent: 40, transferred: 419_430, expected: 1_048_576 });
  expect(screen.text()).toMatch(/40% 正在下载更新包 .*0\.4 MB \/ 1\.0 MB/);

  await vi.advanceTimersByTimeAsync(900_000);
  expect(abort).toHaveBeenCalled();
  // Arrives after the timeout, when the failure is on the screen and must not be painted over.
  report.now({ percent: 90, transferred: 1, expected: 1 });
  expect(screen.text()).not.toContain('90%');

  // Trying again begins with a new question to the server.
  await screen.tap('重新尝试');
  await vi.advanceTimersByTimeAsync(200);
  expect(phone.asked('/app_update/check')).toHaveLength(2);
  await screen.tap('稍后再说');
});
