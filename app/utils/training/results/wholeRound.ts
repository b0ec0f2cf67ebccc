import type { TrainingKind, TrainingResultItem } from '../../../../contract/vocabulary/training';
import type { ConfirmDialogHost } from '../../../mixins/confirmDialogMixin';
import { sameLogin } from '../../async/latest';
import { distinctItems, newTrainingToken, NOT_SYNCED, sendBatch } from './batch';

/**
 * Saves a round of cards or handwriting, which is stored nowhere on the phone: the learner may try again for as long as they stay, and
 * every try carries the same token. Answers false when they gave up.
 */
export async function saveWholeRound(
  dialogs: Pick<ConfirmDialogHost, 'confirmDlgOpen'>,
  kind: TrainingKind,
  workbookId: string,
  results: readonly TrainingResultItem[],
): Promise<boolean> {
  const items = distinctItems(results);
  if (items.length === 0) return true;
  const batch = { client_token: newTrainingToken(), training_kind: kind, items, workbook_id: workbookId || undefined };
  const isSameLogin = sameLogin();
  while (isSameLogin()) {
    try {
      await sendBatch(batch, { loading: true, silent: true });
      return true;
    } catch (failure) {
      console.warn(`[${kind}] 学习状态回写失败`, failure);
      const question = { content: NOT_SYNCED, confirmText: '重试同步', cancelText: '返回', maskClosable: false };
      if (!(await dialogs.confirmDlgOpen(question)).confirm) break;
    }
  }
  return false;
}
