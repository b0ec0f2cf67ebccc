import { platform } from '../../../platform/current';
import { forgetLearnerTraces } from '../../utils/login/learnerTraces';
import { advanceLoginEpoch } from '../../utils/login/loginEpoch';
import { forgetLogin } from '../../utils/login/storedLogin';
import { resetSupportUnread } from '../../utils/support/supportUnread';

/** The counterpart of `beginLogin`: from here on the app belongs to nobody. Telling the server, and where to go, is the caller's. */
export function endLogin(): void {
  advanceLoginEpoch();
  resetSupportUnread();
  forgetLogin(platform.storage);
  forgetLearnerTraces();
}

/** Closes every page, so that nothing of the last learner stays on the screen. */
export const openLoginPage = (): Promise<void> => platform.nav.relaunch('/pages/login/index');
