/*
 * Works out which words a round gets: the pool of the current source, less the excluded keys, cut
 * to the requested count. The getters derive this afresh from those three values, so changing one
 * of them is enough. Most of the care goes into changing the source: 'book' and 'collect' take
 * effect only after a picker page has answered and its words have loaded, the others at once.
 */
import { platform } from '../../../../platform/current';
import { Latest } from '../../async/latest';
import { haptics } from '../../haptics';
import { pageAddress } from '../../navigation/pageAddress';
import { pageOpenFailed } from '../../navigation/pageOpenFailed';
import { recordOf, textIn } from '../../records/fields';
import { toast } from '../../toast';
import type { Pool } from '../sources/pool';
import { type SourceKey, type TrainingSource, trainingSources } from '../sources/sourceTable';
import { WordSources } from '../sources/wordSources';
import { type HandedWords, type TrainingWord, wordKey } from '../trainingWord';

const DEFAULT_COUNT = 20;
const COUNT_STEP = 5;

/** The two sources that are chosen on a page of their own. */
const pickers = {
  book: {
    address: '/pages/wordbook/select?selection_mode=training',
    event: 'onTrainingWorkbookSelected',
    idField: 'workbook_id',
    failure: '词本不可用，请重新选择',
  },
  collect: {
    address: '/pages/wordbook/collect?selection_mode=training',
    event: 'onTrainingFolderSelected',
    idField: 'folder_id',
    failure: '收藏夹已删除或不可用',
  },
} as const;

/** What those pages tell. */
export interface PickedSource {
  workbook_id?: number;
  folder_id?: number;
  name: string;
}

/** Which words the next round will have: a source, less what the learner took out of it, up to a number. */
export class WordList {
  readonly sources = new WordSources();
  currentSourceKey: SourceKey = 'today';
  requestedCount = DEFAULT_COUNT;
  /** They outlast a reload of the same source. */
  excludedKeys: ReadonlySet<string> = new Set();
  /**
   * Shared by both pickers, so that a newer choice outdates a load still under way.
   */
  private readonly rangeRequests = new Latest({ anyLogin: true });

  get curSource(): TrainingSource {
    return trainingSources[this.currentSourceKey];
  }

  get pool(): Pool {
    return this.sources.pools[this.currentSourceKey];
  }

  get pendingWords(): TrainingWord[] {
    return this.pool.words.filter((word) => !this.excludedKeys.has(wordKey(word)));
  }

  /**
   * The request itself is not lowered: with 20 requested and 12 words left this is 12, and it
   * grows again when more words arrive.
   */
  get selectedCount(): number {
    return Math.min(this.requestedCount, this.pendingWords.length);
  }

  get displayWords(): TrainingWord[] {
    return this.pendingWords.slice(0, this.requestedCount);
  }

  stepCount(direction: number): void {
    haptics.light();
    const most = this.pendingWords.length;
    // Steps start from the count in effect, not from the request. With 20 requested and 12 words,
    // a step down gives 7 and a step up stays at 12; from 3, a step down stops at 1. Without words
    // the request is left alone, as the lower bound would turn it into 1.
    if (most > 0) this.requestedCount = Math.max(1, Math.min(most, this.selectedCount + COUNT_STEP * direction));
  }

  removeWord(word: TrainingWord): void {
    haptics.light();
    this.excludedKeys = new Set([...this.excludedKeys, wordKey(word)]);
  }

  keepOnly(keys: readonly string[]): void {
    const kept = new Set(keys);
    // Reckoned over the whole pool, so a word taken out earlier comes back if its key is given. Of
    // a, b and c, keeping a and c excludes b; keeping nothing empties the list, as clearList does.
    this.excludedKeys = new Set(this.pool.words.map(wordKey).filter((key) => !kept.has(key)));
  }

  requestSource(key: SourceKey): void {
    haptics.light();
    // Otherwise an earlier pick that is still loading could replace the source asked for now.
    this.rangeRequests.drop();
    if (key === 'book' || key === 'collect') {
      const { address, event, idField } = pickers[key];
      const apply = (picked: unknown) => void this.applySelection(key, textIn(recordOf<PickedSource>(picked), idField));
      platform.nav.push(address).then((picker) => picker.on(event, apply), pageOpenFailed);
      return;
    }
    this.select(key);
    // These two are read again on each choice; other sources show the pool as it stands.
    if (key === 'today' || key === 'review') void this.reload();
  }

  reload(): Promise<unknown> {
    const { sources, currentSourceKey: key } = this;
    if (key === 'review') return sources.loadTrainingReview();
    return key === 'today' ? sources.loadTodayTrainingSource() : sources.loadTrainingSources();
  }

  /** The order chosen on that page is not taken over. */
  async openFullList(backText: string): Promise<void> {
    haptics.light();
    const { label: rangeLabel } = this.curSource;
    // Copies, so that a field changed on the list page does not change the word in the pool.
    const words = this.pendingWords.map((word) => ({ ...word }));
    try {
      const list = await platform.nav.push(pageAddress('/pages/learn/spell-word-list', { rangeLabel, backText }));
      list.on('onSyncWords', (keys) => Array.isArray(keys) && this.keepOnly(keys.map(String)));
      list.emit('initWords', { words, rangeLabel } satisfies HandedWords);
    } catch {
      toast(`共 ${words.length} 词`);
    }
  }

  /**
   * Choosing the current source again also brings back the words taken out, which a plain reload
   * does not.
   */
  private select(key: SourceKey): void {
    this.currentSourceKey = key;
    this.excludedKeys = new Set();
  }

  /** The source changes only when the picked words have arrived. */
  private async applySelection(key: keyof typeof pickers, id: string): Promise<void> {
    if (!id) return;
    // Begun only once there is an id, so an answer without one does not outdate a load under way.
    const isNewest = this.rangeRequests.begin();
    const state = await this.sources.loadPicked(key, id, isNewest);
    if (state === 'error') toast(pickers[key].failure);
    if (state !== 'ready') return;
    // An empty folder leaves the former source and its exclusions in place, whereas an empty book
    // is still selected.
    if (key === 'collect' && this.sources.pools.collect.words.length === 0) toast('该收藏夹暂无单词');
    else this.select(key);
  }
}
