import { platform } from '../../../platform/current';
import { readToken } from '../../utils/login/storedLogin';
import { endLogin, openLoginPage } from './endLogin';

/** Time to read why, before the login page comes. */
const RELAUNCH_DELAY_MS = 1000;

const reloginState = { running: false, generation: 0 };

/**
 * The server no longer knows the login. `tokenAtRequest` is the token that the refused request carried: an answer to an older login must
 * not end a newer one.
 */
export function forceRelogin(message = '', tokenAtRequest = readToken(platform.storage)): void {
  if (tokenAtRequest !== readToken(platform.storage)) return;
  if (reloginState.running && !tokenAtRequest) return;

  reloginState.running = true;
  const generation = ++reloginState.generation;
  const isNewest = () => reloginState.generation === generation;
  const settle = () => {
    if (isNewest()) reloginState.running = false;
  };

  endLogin();
  platform.ui.toast({ title: message || '请先登录' });
  setTimeout(() => {
    if (!isNewest()) return;
    if (readToken(platform.storage)) settle();
    else openLoginPage().then(settle, settle);
  }, RELAUNCH_DELAY_MS);
}
