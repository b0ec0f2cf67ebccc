/*
 * Deletes a user's own wordbook: asks for confirmation, sends the request, clears what the device
 * keeps of the book and leaves its pages. The order matters: local records go only after the
 * server has confirmed this very book. The learner's identity is taken before the request and
 * checked after it, so that an answer meant for an earlier identity has no effect on the device.
 */
import type { WorkbookDeletion } from '../../../../contract/vocabulary/workbook';
import { platform } from '../../../../platform/current';
import type { PageRef } from '../../../../platform/platform';
import { workbookApi } from '../../../api/workbookApi';
import type { ConfirmDialogHost } from '../../../mixins/confirmDialogMixin';
import { whileLocked } from '../../../utils/async/whileLocked';
import { haptics } from '../../../utils/haptics';
import { getLearningIdentity, isLearningIdentityCurrent } from '../../../utils/learning/learningIdentity';
import { goToVocabularyHome } from '../../../utils/learning/roundEnd';
import { isOnTop } from '../../../utils/navigation/isOnTop';
import { recordOf } from '../../../utils/records/fields';
import { clearDeletedWorkbookLocalState } from './localRecords';
import { isLoggedOut, refusalText } from '../../../utils/wordbook/refusals';
import type { BookDetail } from './bookDetail';

interface DeletingPage extends Pick<ConfirmDialogHost, 'confirmDlgOpen'> {
  /** A delete is under way, or has succeeded. */
  deletingBook: boolean;
}

export const DESTRUCTIVE_COLOR = '#dc2626';

const deleteErrorTexts = {
  forbidden: '仅词本创建者可删除该自建词本',
  custom_workbook_schema_missing: '词本服务升级中，请稍后重试',
  workbook_delete_failed: '删除词本失败，请稍后重试',
};

export async function confirmDeleteWorkbook(this: DeletingPage, { id, name, isPublic }: BookDetail): Promise<void> {
  haptics.medium();
  const outcome = isPublic === 1 ? '该词本将不再对任何用户展示' : '将从词本列表中永久移除';
  const { confirm } = await this.confirmDlgOpen({
    title: '删除词本',
    content: `确认删除词本「${name || '自建词本'}」？\n删除后${outcome}且无法恢复，已产生的每日学习记录会保留。`,
    confirmText: '确认删除',
    confirmColor: DESTRUCTIVE_COLOR,
    maskClosable: false,
  });
  // The lock is taken once the learner has agreed, not while the dialog is open.
  if (confirm) await whileLocked(this, 'deletingBook', () => deleteCustomWorkbook(this, id));
}

async function deleteCustomWorkbook(page: DeletingPage, id: number): Promise<'leaving' | undefined> {
  const { storage, ui } = platform;
  const identity = getLearningIdentity(storage, id);
  try {
    const answer = await workbookApi.deleteCustom({ workbook_id: id }, { silent: true });
    const data = recordOf<WorkbookDeletion>(answer.data);
    // An answer without an error is not enough: it must name this book as deleted, or it is
    // treated as a failure and nothing local is removed.
    if (Number(data.deleted) !== 1 || Number(data.workbook_id) !== id) throw new Error('delete_response_invalid');
  } catch (error) {
    if (isLearningIdentityCurrent(identity, storage) && !isLoggedOut(error))
      ui.toast({ title: refusalText(error, deleteErrorTexts) || '删除失败，请重试' });
    return undefined;
  }
  // The clean-up reads the account from storage itself, so after a change of learner it would
  // remove another account's records.
  if (!isLearningIdentityCurrent(identity, storage)) return undefined;
  clearDeletedWorkbookLocalState(storage, id);
  ui.toast({ title: '已删除词本', icon: 'success' });
  if (isOnTop(page)) navigateAfterDelete(id);
  return 'leaving';
}

/** Past every page of the book that is gone. */
function navigateAfterDelete(id: number): void {
  const showsBook = ({ route, state }: PageRef): boolean =>
    route === 'pages/wordbook/index' && state['workbookId'] === id;
  // Counts the pages to go back from the top. With the select page under two pages of the book,
  // the first other page is at index 2, so it goes back 2. At -1 no other page exists, and the
  // vocabulary home opens instead.
  const steps = [...platform.nav.pages()].reverse().findIndex((page) => !showsBook(page));
  void (steps > 0 ? platform.nav.back(steps).catch(goToVocabularyHome) : goToVocabularyHome());
}
