/*
 * Builds the phone that runs the app in a browser, gives the rest of the program its platform, and
 * starts it as the last step. Routes, page loader and mixins go in when the phone is made. Outside
 * production, a simulated device is awaited on its platform before that platform becomes the
 * current one; the exam hooks, image guards, audio and start address follow, so they are in place
 * before the first page opens.
 */
import { createBrowserPhone } from '../platform/browser/start';
import { usePlatform } from '../platform/current';
import type { RouteRecord } from '../platform/runtime/pageStack';
import type { PageLoader } from '../platform/runtime/vueStage';
import { appVersion } from './config';
import { installGlobals, pageMixins } from './globals';
import { appLifecycle } from './lifecycle';
import SplashPage from './pages/splash/index.vue';
import { routes } from './routes';
import './styles.css';
import { analytics } from './utils/analytics/analytics';
import { createExamAnalytics } from './utils/analytics/examAnalytics';
import { installResilientAudio } from './utils/audio/installResilientAudio';
import { recordRuntimeError } from './utils/diagnostics/runtimeDiagnostics';
import { examAnalyticsHooks } from './utils/exam/examAnalyticsHooks';
import { loginKeys } from './utils/login/storedLogin';
import { wishStartAddress } from './utils/navigation/startAddress';
import { installImagePermissionGuards } from './utils/permissions/imageGuards';

/** Every page in a chunk of its own, but for the first, which is always wanted. */
const pages = import.meta.glob<{ default: Awaited<ReturnType<PageLoader>> }>([
  './pages/*/*.vue',
  '!./pages/splash/index.vue',
]);

const loaderOf = (record: RouteRecord): PageLoader => {
  if (record.isEntry) return async () => SplashPage;
  // The keys of the glob are relative and carry the extension, so `pages/kana/index` is looked up
  // as `./pages/kana/index.vue`. A path without such a file rejects when its page is loaded, not
  // at startup.
  return async () => (await pages[`./${record.path}.vue`]!()).default;
};

const phone = createBrowserPhone({ routes, loaderOf, pageMixins, version: appVersion, loginKey: loginKeys.token });
if (import.meta.env.MODE !== 'production') {
  // Imported inside the branch, so that a production build can leave these modules out.
  const { simulateDevice } = await import('../platform/devices/simulate');
  const { androidPrivacyPrompt } = await import('./utils/legal/androidPrivacyPrompt');
  await simulateDevice(phone.platform, new URLSearchParams(location.search), androidPrivacyPrompt);
}
usePlatform(phone.platform);
examAnalyticsHooks.current = createExamAnalytics(analytics);
installImagePermissionGuards(phone.platform);
installResilientAudio(phone.platform, (failure) => recordRuntimeError('ios_audio', failure));
wishStartAddress(location.search);
void phone.start(appLifecycle, installGlobals);
