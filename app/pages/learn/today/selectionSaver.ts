import { platform } from '../../../../platform/current';
import { workbookApi } from '../../../api/workbookApi';
import { learningKeys, removeRecord } from '../../../utils/learning/storageKeys';
import { captureRequestIdentity, isSameRequestIdentity, type RequestIdentity } from '../../../utils/login/identity';

interface Selection {
  owner: RequestIdentity;
  workbookId: number;
  excludedEntryIds: number[];
  isRetry: boolean;
}

/** Sends one selection at a time; of those that are made meanwhile, the last. */
export class SelectionSaver {
  isSaving = false;
  private pending: Selection | null = null;

  save(workbookId: number, excludedEntryIds: readonly number[]): void {
    const owner = captureRequestIdentity(platform.storage);
    this.pending = { owner, workbookId, excludedEntryIds: [...excludedEntryIds], isRetry: false };
    if (!this.isSaving) void this.sendAll();
  }

  private async sendAll(): Promise<void> {
    this.isSaving = true;
    while (this.pending) {
      const selection = this.pending;
      this.pending = null;
      await this.send(selection);
    }
    this.isSaving = false;
  }

  private async send(selection: Selection): Promise<void> {
    const { storage, ui } = platform;
    const { owner, workbookId, excludedEntryIds } = selection;
    // It would go out with the token of whoever is logged in now.
    if (!isSameRequestIdentity(owner, storage)) return;
    try {
      await workbookApi.saveTodaySelection({ workbook_id: workbookId, excluded_entry_ids: excludedEntryIds });
    } catch {
      if (selection.isRetry) ui.toast({ title: '当日任务保存失败，请重试' });
      else this.pending ??= { ...selection, isRetry: true };
      return;
    }
    // Tasks that were prepared before may hold the words that are out now.
    removeRecord(storage, learningKeys.activeTask(owner.account, 'classic', workbookId));
    removeRecord(storage, learningKeys.activeTask(owner.account, 'speed', workbookId));
    removeRecord(storage, learningKeys.preparation(owner.account, workbookId));
  }
}
