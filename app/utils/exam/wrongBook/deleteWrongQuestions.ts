import type { ComponentPublicInstance } from 'vue';
import { platform } from '../../../../platform/current';
import { wrongBookApi } from '../../../api/wrongBookApi';

/** Asks the learner, takes these rows out of the error book and says how it went. Whether they are gone. */
export async function deleteWrongQuestions(
  page: Pick<ComponentPublicInstance, 'confirmDlgOpen'>,
  ids: number[],
  question: { title: string; content: string },
  done: string,
): Promise<boolean> {
  if (ids.length === 0 || !(await page.confirmDlgOpen({ ...question, confirmColor: '#ef4444' })).confirm) return false;
  const deleted = await wrongBookApi.batchDelete({ ids }).then(Boolean, () => false);
  platform.ui.toast(deleted ? { title: done, icon: 'success' } : { title: '删除失败' });
  return deleted;
}
