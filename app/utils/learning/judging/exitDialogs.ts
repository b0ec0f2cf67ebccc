import { platform } from '../../../../platform/current';
import type { ConfirmDialogHost } from '../../../mixins/confirmDialogMixin';

type Page = Pick<ConfirmDialogHost, 'confirmDlgOpen'>;

async function ask(page: Page, question: Parameters<Page['confirmDlgOpen']>[0]): Promise<boolean> {
  // The toast of a save that has just failed would cover the question.
  platform.ui.hideToast();
  return (await page.confirmDlgOpen(question)).confirm;
}

export const askToSaveAndExit = (page: Page, title: string): Promise<boolean> =>
  ask(page, { title, content: '保存已判断的当前结果并退出？未判断的单词不会计入完成。' });

/** For when the server can't be told, but the phone has kept all that was judged. `false`: the learner wants to try again. */
export const askToDeferExit = (page: Page): Promise<boolean> =>
  ask(page, {
    title: '暂存进度并退出？',
    content: '本次结果尚未同步到服务器，已安全暂存在本机。下次进入会继续用同一提交记录恢复，不会重复计数。',
    confirmText: '暂存并退出',
    cancelText: '继续重试',
  });
