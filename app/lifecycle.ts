import { platform } from '../platform/current';
import type { AppLifecycle } from '../platform/browser/start';
import { leaderboardApi } from './api/leaderboardApi';
import { supportApi } from './api/supportApi';
import { userApi } from './api/userApi';
import { workbookApi } from './api/workbookApi';
import { analytics } from './utils/analytics/analytics';
import { appHideHooks, appShowHooks, runAppHooks } from './utils/appHooks';
import { recordRouteBreadcrumb } from './utils/diagnostics/breadcrumbs';
import { recordRuntimeError } from './utils/diagnostics/runtimeDiagnostics';
import { getLearningIdentity } from './utils/learning/learningIdentity';
import { refreshLearningDashboard, resetLearningPrewarm, setLearningPrewarmForeground } from './utils/learning/prewarm';
import { isIdentityVerified, requireIdentityVerification } from './utils/learning/warmup/conditions';
import { readToken } from './utils/login/storedLogin';
import { createNotificationPermission } from './utils/notifications/notificationPermission';
import { ensurePrivacyConsent, hasPrivacyConsent, privacyConsentListeners } from './utils/privacyConsent';
import { setSupportUnreadForeground } from './utils/support/supportUnread';

/** The first pages come first. */
const LATER_MS = 1800;

const LEFT_ANSWERS_INTERVAL_MS = 5000;

let appForeground = true;
let startupTasksStarted = false;
let pendingUserRefresh: { key: string } | null = null;

/** Its orientation is lost whenever another app was in front. */
const lockPortrait = (): void => platform.device.lockPortrait?.();
const pollSupport = (): void => setSupportUnreadForeground(true, supportApi, platform.storage);

export const appLifecycle: AppLifecycle = {
  onLaunch() {
    runAppHooks([lockPortrait, recordRouteBreadcrumb, () => platform.storage.remove('quiz_restore')]);
    if (hasPrivacyConsent() && !readToken(platform.storage))
      void platform.nav.relaunch('/pages/splash/index').catch(() => {});
    privacyConsentListeners.add(runStartupTasks);
    void ensurePrivacyConsent().then((consents) => {
      if (consents) runStartupTasks();
    });
  },

  onShow() {
    appForeground = true;
    runAppHooks(appShowHooks);
    runAppHooks([lockPortrait, recordRouteBreadcrumb]);
    if (!hasPrivacyConsent()) return;
    runAppHooks([
      runStartupTasks,
      analytics.onAppShow,
      prefetchLeaderboardPreview,
      refreshUserOnForeground,
      pollSupport,
    ]);
  },

  onHide() {
    appForeground = false;
    runAppHooks([
      () => setLearningPrewarmForeground(false),
      () => setSupportUnreadForeground(false, supportApi, platform.storage),
      ...appHideHooks,
      analytics.onAppHide,
    ]);
  },

  onError: (error) => void recordRuntimeError('js_error', error),
  onUnhandledRejection: (reason) => void recordRuntimeError('unhandled_rejection', reason),
  onPageNotFound: (path) => void recordRuntimeError('page_not_found', undefined, { detail: path }),
};

/** Once a process, as soon as there is consent. */
export function runStartupTasks(): void {
  if (startupTasksStarted || !appForeground || !hasPrivacyConsent()) return;
  startupTasksStarted = true;
  void createNotificationPermission().ensureChannel();
  if (platform.native) setTimeout(lookForUpdate, LATER_MS);
  setInterval(sendLeftAnswers, LEFT_ANSWERS_INTERVAL_MS);
  requireIdentityVerification();
  runAppHooks([resetLearningPrewarm, prefetchLeaderboardPreview, refreshUserOnForeground, pollSupport]);
}

/**
 * Of exams, also of pages that were closed meanwhile: there may be a network again. A hidden tab would send what the one in front is just
 * replacing.
 */
function sendLeftAnswers(): void {
  if (!appForeground || !readToken(platform.storage)) return;
  import('./utils/exam/session/leftAnswers').then((left) => left.sendLeftAnswers()).catch(() => {});
}

/** A browser never needs that code: it gets the newest version by itself. */
function lookForUpdate(): void {
  import('./utils/hotUpdate/checkHotUpdate').then(({ checkHotUpdate }) => checkHotUpdate()).catch(() => {});
}

/** One refresh at a time for each identity; a verified one only has its learning plan refreshed. */
export function refreshUserOnForeground(): void {
  if (!appForeground || !hasPrivacyConsent()) return;
  setLearningPrewarmForeground(true);
  const { storage } = platform;
  if (!readToken(storage)) return;
  if (isIdentityVerified(storage)) {
    void refreshLearningDashboard(workbookApi, storage);
    return;
  }
  const key = JSON.stringify(getLearningIdentity(storage));
  if (pendingUserRefresh?.key === key) return;
  const refresh = { key };
  pendingUserRefresh = refresh;
  const settle = () => {
    if (pendingUserRefresh !== refresh) return;
    pendingUserRefresh = null;
    prefetchLeaderboardPreview();
  };
  userApi.getUserInfo().then(settle, settle);
}

/** The rankings on the home page are there at once when it opens. */
export function prefetchLeaderboardPreview(): void {
  if (appForeground && hasPrivacyConsent() && readToken(platform.storage)) leaderboardApi.preview().catch(() => {});
}
