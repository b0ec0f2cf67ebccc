import { platform } from '../../../platform/current';
import type { ToastOptions } from '../../../platform/platform';
import { failureFields } from '../../api/request/failure';
import { serverErrorMessage } from '../../api/request/serverErrors';
import { shopApi } from '../../api/shopApi';
import type { ConfirmDialogHost } from '../../mixins/confirmDialogMixin';
import { haptics } from '../haptics';
import { readToken } from '../login/storedLogin';
import { newClientToken } from '../learning/clientToken';
import { goTo } from '../navigation/goTo';
import { pageOpenFailed } from '../navigation/pageOpenFailed';
import { textIn } from '../records/fields';

export const MALL_HOME = '/pages/shop/home';

export function goToMall(): void {
  haptics.light();
  platform.nav.switchTab(MALL_HOME).catch(pageOpenFailed);
}

export const openService = (): void => goTo('/pages/shop/service');

export function openProduct(id: number): void {
  if (id) goTo(`/pages/shop/detail?id=${id}`);
}

export function openCategory(query: Record<string, string>): void {
  const pairs = Object.entries(query).map(([key, value]) => `${key}=${encodeURIComponent(value)}`);
  goTo(`/pages/shop/category?${pairs.join('&')}`);
}

export const isLoggedIn = (): boolean => readToken(platform.storage) !== '';

/** After a failed call. Who is logged in has been told the true reason by the request layer. */
export function askGuestToLogIn(): void {
  if (!isLoggedIn()) platform.ui.toast({ title: '请先登录' });
}

const beingAdded = new Set<number>();
/** By good: what got no answer. The next tap sends the same again, so that one piece is in the cart and not two. */
const unanswered = new Map<number, string>();

/** For a learner who has seen what is in the cart, the next tap means another piece. */
export const onCartSeen = (): void => unanswered.clear();

/** One piece for a double tap: the second half comes before the answer. */
export async function quickAddCart(id: number, icon: ToastOptions['icon'] = 'none'): Promise<void> {
  if (!id || beingAdded.has(id)) return;
  beingAdded.add(id);
  haptics.medium();
  try {
    const clientToken = unanswered.get(id) ?? newClientToken('cart');
    unanswered.set(id, clientToken);
    await shopApi.addToCart(id, 1, clientToken);
    unanswered.delete(id);
    platform.ui.toast({ title: '已加入购物车', icon });
  } catch {
    askGuestToLogIn();
  } finally {
    beingAdded.delete(id);
  }
}

/** A dialog with the server's reason, where it gave one. The request layer's toast has told the same, and would cover it. */
export function showFailure(page: Pick<ConfirmDialogHost, 'confirmDlgOpen'>, title: string, failure: unknown): void {
  const reason = textIn(failureFields(failure), 'msg');
  const content = reason ? serverErrorMessage(reason) : '网络异常，请稍后重试';
  platform.ui.hideToast();
  void page.confirmDlgOpen({ title, content, showCancel: false });
}
