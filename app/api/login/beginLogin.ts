import type { LoginAnswer } from '../../../contract/account';
import { platform } from '../../../platform/current';
import { analytics } from '../../utils/analytics/analytics';
import { refreshLearningDashboard } from '../../utils/learning/prewarm';
import { markIdentityVerified } from '../../utils/learning/warmup/conditions';
import { advanceLoginEpoch } from '../../utils/login/loginEpoch';
import { forgetLogin, loginKeys } from '../../utils/login/storedLogin';
import { type FieldsOf, isRecord, recordOf } from '../../utils/records/fields';
import { setSupportUnreadForeground } from '../../utils/support/supportUnread';
import { supportApi } from '../supportApi';
import { workbookApi } from '../workbookApi';

/** The record of who has logged in, from the `data` of a login's answer. Without a token it is none. */
export function readLogin(data: unknown): (FieldsOf<LoginAnswer['userinfo']> & { token: string }) | null {
  const userinfo = recordOf<LoginAnswer>(data).userinfo;
  if (!isRecord<LoginAnswer['userinfo']>(userinfo) || typeof userinfo.token !== 'string' || !userinfo.token)
    return null;
  return { ...userinfo, token: userinfo.token };
}

/** The counterpart of `forceRelogin`: from here on the app belongs to this learner. `false` when the login could not be kept. */
export function beginLogin(userinfo: { token: string }): boolean {
  const { storage } = platform;
  advanceLoginEpoch();
  try {
    storage.set(loginKeys.token, userinfo.token);
    storage.set(loginKeys.userInfo, userinfo);
  } catch {
    // Half a login would be taken for a whole one.
    forgetLogin(storage);
    return false;
  }
  markIdentityVerified(storage);
  void refreshLearningDashboard(workbookApi, storage);
  // The poller stopped when the last login ended.
  setSupportUnreadForeground(true, supportApi, storage);
  // Listening time and its reward come from its events, which it sends in turns only once it has seen somebody in front.
  analytics.onAppShow();
  return true;
}
