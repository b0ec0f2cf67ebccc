import { platform } from '../../../platform/current';
import { workbookApi } from '../../api/workbookApi';
import { haptics } from '../haptics';
import { startClassicWarmStart } from '../learning/warmup/warmStart';
import { pageAddress } from '../navigation/pageAddress';
import { pageOpenFailed } from '../navigation/pageOpenFailed';

export const BOOK_PICKER = '/pages/wordbook/select?selection_mode=today';

/** What a way of study fails with that needs a book and finds none. Loading again would not help: the page leads to the picker. */
export const NO_BOOK = '请先选择词本';

export type StudyPage = 'classic' | 'speed' | 'training-spell' | 'training-dictation';

/** Opens a way of study with a book, or with 0 with none, and answers whether it could. Classic study asks for its task while its page loads. */
export async function openStudy(page: StudyPage, workbookId: number): Promise<boolean> {
  haptics.light();
  const isClassic = page === 'classic';
  if (isClassic && workbookId) startClassicWarmStart(workbookApi, platform.storage, workbookId);
  try {
    const address = pageAddress(`/pages/learn/${page}`, { workbook_id: workbookId || null });
    await platform.nav.push(address, { animated: !isClassic });
    return true;
  } catch {
    pageOpenFailed();
    return false;
  }
}
