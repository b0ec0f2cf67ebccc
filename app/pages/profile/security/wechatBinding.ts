/*
 * Binds or unbinds WeChat for the learner who is logged in, with `bindWechat` as the entry for
 * both. It checks consent and login, then starts an attempt whose `isCurrent` is asked again after
 * each wait. An attempt is out of date when the page was left, the login changed or the consent
 * was withdrawn, and from then on it changes nothing on the page.
 */
import { platform } from '../../../../platform/current';
import { refusalText } from '../../../api/request/serverErrors';
import { userApi } from '../../../api/userApi';
import type { ConfirmDialogHost } from '../../../mixins/confirmDialogMixin';
import { type Latest, sameLogin } from '../../../utils/async/latest';
import { whileLocked } from '../../../utils/async/whileLocked';
import { haptics } from '../../../utils/haptics';
import { captureRequestIdentity } from '../../../utils/login/identity';
import { requestWechatAuthCode, wechatErrorText } from '../../../utils/login/wechat';
import { hasPrivacyConsent } from '../../../utils/privacyConsent';

interface WechatPage extends Pick<ConfirmDialogHost, 'confirmDlgOpen'> {
  wechatBound: boolean;
  wechatBusy: boolean;
  /** Dropped when the page is left. */
  wechatAttempts: Pick<Latest, 'begin'>;
}

/** Binds WeChat, or unbinds it where it is bound. */
export async function bindWechat(this: WechatPage): Promise<void> {
  await whileLocked(this, 'wechatBusy', async () => {
    const { account, token } = captureRequestIdentity(platform.storage);
    if (!hasPrivacyConsent()) return platform.ui.toast({ title: '请先阅读并同意隐私政策' });
    if (!account || !token) return platform.ui.toast({ title: '请先登录后绑定微信' });
    haptics.light();
    const isOpen = this.wechatAttempts.begin();
    const isSameLogin = sameLogin();
    const isCurrent = () => isOpen() && isSameLogin() && hasPrivacyConsent();
    // Returns before the indicator appears, because the unbinding opens a dialog of its own.
    if (this.wechatBound) return unbind(this, isCurrent);
    platform.ui.showLoading({ title: '微信授权中…', mask: true });
    // `bind` handles its own failures, so the line that hides the indicator is reached after a
    // failure too. That line asks `isOpen` and not `isCurrent`: after a change of login on an open
    // page the indicator still has to go.
    await bind(this, isCurrent);
    // Who leaves the page takes its indicator away: by now another page may show its own.
    if (isOpen()) platform.ui.hideLoading();
  });
}

async function unbind(page: WechatPage, isCurrent: () => boolean): Promise<void> {
  const { confirm } = await page.confirmDlgOpen({
    title: '解绑微信',
    content: '解绑后需要重新绑定才能使用微信登录',
    confirmText: '解绑',
  });
  // The dialog can stay open for long, and an old confirmation must not unbind the account of a
  // later login.
  if (!confirm || !isCurrent()) return;
  try {
    await userApi.unbindWechat();
    if (!isCurrent()) return;
    page.wechatBound = false;
    platform.ui.toast({ title: '已解绑', icon: 'success' });
  } catch {
    // The request layer has said why.
  }
}

async function bind(page: WechatPage, isCurrent: () => boolean): Promise<void> {
  try {
    const code = await requestWechatAuthCode(platform);
    // Without this check a code requested under one login could be bound to the account of the
    // next.
    if (!isCurrent()) return;
    await userApi.bindWechat(code);
    if (!isCurrent()) return;
    page.wechatBound = true;
    platform.ui.toast({ title: '绑定成功', icon: 'success' });
  } catch (error) {
    // Shows nothing when the attempt is out of date, when the server refused, or when
    // `wechatErrorText` gives no text, as after the learner called it off.
    const title = isCurrent() && !refusalText(error) && wechatErrorText(error, '微信绑定失败，请重试');
    if (title) platform.ui.toast({ title });
  }
}
