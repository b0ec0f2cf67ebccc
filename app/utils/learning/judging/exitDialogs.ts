import { platform } from '../../../../platform/current';
import type { ConfirmDialogHost } from '../../../mixins/confirmDialogMixin';

type Page = Pick<ConfirmDialogHost, 'confirmDlgOpen'>;

export async function askToSaveAndExit(page: Page, title: string): Promise<boolean> {
  const { confirm } = await page.confirmDlgOpen({
    title,
    content: '保存已判断的当前结果并退出？未判断的单词不会计入完成。',
  });
  return confirm;
}

/** For when the server can't be told, but the phone has kept all that was judged. `false`: the learner wants to try again. */
export async function askToDeferExit(page: Page): Promise<boolean> {
  // The toast of the save that has just failed would cover the question.
  platform.ui.hideToast();
  const { confirm } = await page.confirmDlgOpen({
    title: '暂存进度并退出？',
    content: '本次结果尚未同步到服务器，已安全暂存在本机。下次进入会继续用同一提交记录恢复，不会重复计数。',
    confirmText: '暂存并退出',
    cancelText: '继续重试',
  });
  return confirm;
}
