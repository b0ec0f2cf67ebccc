/*
 * Wires the app's single analytics client to stored data, login, consent and build information.
 * All of it is read through callbacks when the client asks, so a new login or a withdrawn consent
 * takes effect without building another client.
 */
import { platform } from '../../../platform/current';
import { apiPost } from '../../api/request/request';
import { buildInfo } from '../diagnostics/versionInfo';
import { accountIdOf, readToken, readUserInfo } from '../login/storedLogin';
import { hasPrivacyConsent } from '../privacyConsent';
import { positiveId } from '../records/positiveId';
import { createAnalyticsClient } from './analyticsClient';

/** The one client of the app. Pages find it as `$analytics`. */
export const analytics = createAnalyticsClient({
  storage: {
    get: (key) => platform.storage.get(key),
    set: (key, value) => platform.storage.set(key, value),
  },
  sendBatch: (events) => apiPost('/analytics/batch', { events }, { silent: true }),
  hasConsent: () => hasPrivacyConsent(),
  getUserId: () => {
    // An account id counts only while a token is stored with it; otherwise the answer is empty,
    // which the client takes as nobody logged in.
    const id = readToken(platform.storage) && positiveId(accountIdOf(readUserInfo(platform.storage)));
    return id ? String(id) : '';
  },
  getAppMeta: () => {
    const { platform: system, osName } = platform.device.systemInfo();
    return { platform: system || osName, app_version: buildInfo.versionName };
  },
});
