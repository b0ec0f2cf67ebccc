/*
 * Asks the server for a newer package, lets the learner decide, then downloads, verifies and
 * installs it and restarts the app. Before the learner agrees, an error only ends up in the silent
 * result. Afterwards errors from the three stages meet in one catch, which removes the file, shows
 * a message chosen by stage and error text, and may start a new check. One flag for the module
 * keeps a second check out while the first one, with its dialogs, is going on.
 */
import type { ApiEnvelope } from '../../../contract/envelope';
import { platform } from '../../../platform/current';
import { failureText } from '../../../platform/failure';
import type { PackageInstaller } from '../../../platform/platform';
import { apiBaseUrl } from '../../config';
import { within } from '../async/within';
import { hasPrivacyConsent } from '../privacyConsent';
import { recordOf } from '../records/fields';
import { safeGetStorage, safeSetStorage } from '../storage/safeStorage';
import { type HotUpdateOffer, readHotUpdateOffer } from './hotUpdateOffer';
import { createUpdateOverlay, updateStatus, type UpdateOverlay } from './updateOverlay';

/** What happened. Nobody acts on it. */
export type HotUpdateResult =
  | { skipped: 'already_checking' | 'debug_runtime' | 'invalid_runtime_version' | 'unsupported_platform' }
  | { error: string; silent?: true }
  | { updateAvailable: false }
  | { updateAvailable: true; skipped: 'custom_overlay_unavailable' }
  | { updateAvailable: true; accepted: false }
  | { updateAvailable: true; installed: true };

const VERSION_KEY = 'app_hot_update_version_code';
/** A build that a developer has started is no package that could be replaced. */
const PACKAGED_APP_ID = /^app\.[a-z0-9]+$/i;
const SHA1 = /^[0-9a-f]{40}$/;

const CHECK_TIMEOUT_MS = 15_000;
const DOWNLOAD_TIMEOUT_MS = 900_000;
const VERIFY_TIMEOUT_MS = 300_000;
const INSTALL_TIMEOUT_MS = 180_000;
const RETRY_DELAY_MS = 200;

let isChecking = false;

/** Looks for a newer package and, when the learner agrees, puts it in the place of the running one. Never rejects. */
export async function checkHotUpdate(): Promise<HotUpdateResult | undefined> {
  if (!hasPrivacyConsent()) return undefined;
  if (isChecking) return { skipped: 'already_checking' };
  isChecking = true;
  try {
    // The await matters: without it finally would clear the flag while the dialogs are still open.
    return await offerUpdate();
  } finally {
    isChecking = false;
  }
}

/** Until the learner has agreed, nothing that goes wrong is worth a word. */
async function offerUpdate(): Promise<HotUpdateResult> {
  const installer = platform.native?.installer;
  let offer: HotUpdateOffer;
  let overlay: UpdateOverlay | null;
  try {
    const app = platform.native?.appPackage?.();
    if (!app) throw new Error('runtime_unavailable');
    if (!PACKAGED_APP_ID.test(app.id)) return { skipped: 'debug_runtime' };
    const installedCode = Number(safeGetStorage(platform.storage, VERSION_KEY)) || 0;
    // The phone goes on telling the version from the store, so the stored code of the last install
    // counts if it is higher: 7 and 9 give 9. Anything that is not a number counts as 0.
    const versionCode = Math.max(Number(app.versionCode) || 0, installedCode);
    if (versionCode <= 0) return { skipped: 'invalid_runtime_version' };
    const system = platform.device.systemInfo().platform.toLowerCase();
    if (system !== 'android' && system !== 'ios') return { skipped: 'unsupported_platform' };

    offer = await askForOffer({ app_id: app.id, platform: system, version_code: String(versionCode) });
    // The same code is not newer, so an offer of 9 on version 9 ends here.
    if (!offer.isAvailable || offer.versionCode <= versionCode) return { updateAvailable: false };
    overlay = createUpdateOverlay();
    if (!overlay) return { updateAvailable: true, skipped: 'custom_overlay_unavailable' };
    if (!(await overlay.confirm(offer))) return { updateAvailable: true, accepted: false };
  } catch (error) {
    return { error: failureText(error), silent: true };
  }
  return installUpdate(offer, overlay, installer);
}

/** Without the request layer: it would send the token along, and speak of failures. */
async function askForOffer(app: Record<string, string>): Promise<HotUpdateOffer> {
  const url = `${apiBaseUrl}/app_update/check?${new URLSearchParams(app)}`;
  const { statusCode, data } = await platform.http.request({ url, timeoutMs: CHECK_TIMEOUT_MS, credentials: false })
    .result;
  const answer = recordOf<ApiEnvelope>(data);
  // Needs both HTTP 200 and code 1. The server's own words become the error text that offerUpdate
  // returns.
  if (statusCode !== 200 || answer.code !== 1) throw new Error(String(answer.msg || 'update_check_failed'));
  return readHotUpdateOffer(answer.data);
}

type Stage = 'download' | 'verify' | 'install';

async function installUpdate(
  offer: HotUpdateOffer,
  overlay: UpdateOverlay,
  installer: PackageInstaller | undefined,
): Promise<HotUpdateResult> {
  const { packageSize } = offer;
  // Tells the catch how far things got, as an error text such as "no room" does not say which step
  // it came from.
  let stage: Stage = 'download';
  let file = '';
  const removeFile = (): void => {
    if (file) installer?.remove(file).catch(() => {});
  };
  try {
    overlay.progress(0, 0, packageSize);
    if (!installer) throw new Error('update_download_invalid_package');
    file = await download(offer, overlay, installer);

    stage = 'verify';
    overlay.progress(0, 0, packageSize, updateStatus.verify);
    await within(VERIFY_TIMEOUT_MS, 'update_verify_timeout', verify(offer, file, installer));

    stage = 'install';
    overlay.progress(100, packageSize, packageSize, updateStatus.install);
    await within(INSTALL_TIMEOUT_MS, 'update_install_timeout', installer.install(file));
  } catch (error) {
    removeFile();
    const text = failureText(error);
    const retries = await overlay.failure(failureMessage(stage, text));
    // By then this check has returned and cleared the flag; a direct call would be turned away.
    // The 200 ms also outlast the 180 ms after which the old view is closed.
    if (retries) setTimeout(() => void checkHotUpdate(), RETRY_DELAY_MS);
    return { error: text };
  }
  // Stored before the success dialog, so that the version is known even if the app is closed
  // without a tap on restart.
  safeSetStorage(platform.storage, VERSION_KEY, offer.versionCode);
  removeFile();
  await overlay.success();
  installer.restart();
  return { updateAvailable: true, installed: true };
}

async function download(
  { packageUrl, packageSize }: HotUpdateOffer,
  overlay: UpdateOverlay,
  installer: PackageInstaller,
): Promise<string> {
  // Cuts off query and fragment first: next.WGT?v=9 gives wgt, while next?file=.wgt has no
  // extension and is refused.
  const extension = /\.(wgtu?)$/i.exec(packageUrl.replace(/[?#].*$/s, ''))?.[1]?.toLowerCase();
  if (!extension) throw new Error('update_download_invalid_package');
  const name = `${Date.now()}-${Math.random().toString(16).slice(2)}`;
  const task = installer.download({
    url: packageUrl,
    path: `_downloads/app-hot-update/${name}.${extension}`,
    timeoutMs: DOWNLOAD_TIMEOUT_MS,
    retries: 1,
  });
  // Reports may still come in after a timeout or an error, and would paint over the failure
  // dialog.
  let isWaiting = true;
  task.onProgress(({ percent, transferred, expected }) => {
    if (isWaiting) overlay.progress(percent, transferred, expected || packageSize);
  });
  try {
    const { statusCode, path } = await within(DOWNLOAD_TIMEOUT_MS, 'update_download_timeout', task.result);
    if (statusCode !== 200 || !path) throw new Error(`update_download_failed_${statusCode || 0}`);
    return path;
  } catch (error) {
    task.abort();
    throw error;
  } finally {
    isWaiting = false;
  }
}

async function verify(offer: HotUpdateOffer, file: string, installer: PackageInstaller): Promise<void> {
  const path = platform.native?.resolvePath?.(file);
  if (!path) throw new Error('update_path_invalid');
  // An address that has a scheme stays as it is; a bare path such as /data/next.wgt gets the one
  // for files.
  const { size, sha1 } = await installer.fileInfo(/^[a-z][a-z0-9+.-]*:/i.test(path) ? path : `file://${path}`);
  if (!Number.isFinite(size) || size < 0) throw new Error('update_size_invalid');
  // 0 means the server gave no usable size, so only the hash decides then.
  if (offer.packageSize > 0 && size !== offer.packageSize) throw new Error('update_size_mismatch');
  const digest = sha1.toLowerCase();
  if (!SHA1.test(digest)) throw new Error('update_hash_invalid');
  if (digest !== offer.packageSha1) throw new Error('update_hash_mismatch');
}

function failureMessage(stage: Stage, text: string): string {
  const timedOut = text.includes('timeout');
  // The error text counts as well as the stage. A timeout of the download matches none of the
  // words and ends at the network message, while update_install_timeout gets the one about
  // waiting.
  if (stage === 'verify' || /hash|size|path/.test(text)) {
    return timedOut ? '更新包校验超时，请重新尝试。' : '更新包校验失败，已停止安装。';
  }
  if (stage === 'install') {
    return timedOut
      ? '安装等待超时，请重新尝试；当前版本仍可正常使用。'
      : '安装失败，请重新尝试；当前版本仍可正常使用。';
  }
  return '请检查网络后重试，当前版本仍可正常使用。';
}
