/*
 * Keeps which range is chosen, how many words are wanted and which are ticked, and works out from
 * these what a round practises. loadData fills one pool for each range; whenever the pool of the
 * chosen range arrives, or the range or number changes, the ticks are set anew to the first words
 * of that pool. The full list page can replace the ticks by keys, and displayWords then looks them
 * up in the current pool.
 */
import { type WordRangeKey, wordRangeKeys } from '../../../../contract/vocabulary/training';
import { platform } from '../../../../platform/current';
import { describeLoadError } from '../../../api/request/loadError';
import type { ConfirmDialogHost } from '../../../mixins/confirmDialogMixin';
import { haptics } from '../../haptics';
import { pageAddress } from '../../navigation/pageAddress';
import { pageOpenFailed } from '../../navigation/pageOpenFailed';
import { nonNegativeSafeInt, recordOf } from '../../records/fields';
import type { PlanFields } from '../../wordbook/dashboardBook';
import { failed, loading, type Pool, ready } from '../sources/pool';
import { bookIdOf, readDashboard } from '../sources/readers';
import { type HandedTicks, toTrainingWord, type TrainingWord, type WordFields } from '../trainingWord';
import { Ticks } from './ticks';
import {
  askCustomCount,
  bookSizeOf,
  type RangeCounts,
  readBookRows,
  readDueRows,
  readSavedRows,
  readWrongRows,
  wordRangeLabels,
} from './wordRanges';

export const countOptions = [20, 30, 50, 100] as const;

/** Of a round, and so of a range: each page that lists, ticks or practises its words has the same ones. */
export const MOST_WORDS = 500;

/**
 * Builds a new object on each call, because loadData tells its runs apart by the identity of this
 * object.
 */
const loadingPools = () =>
  Object.fromEntries(wordRangeKeys.map((key) => [key, loading()])) as Record<WordRangeKey, Pool>;

/** The words of a deck of cards or of a round of handwriting: a range, a number, and ticks that follow both. */
export class WordSelection {
  currentRangeKey: WordRangeKey = 'today';
  isCustom = false;
  counts: RangeCounts = {};
  workbookId = '';
  readonly ticks = new Ticks();
  private pools = loadingPools();

  constructor(
    public selectedCount: number,
    /** Names the page in the log. */
    private readonly source: string,
  ) {}

  get currentRangeLabel(): string {
    return wordRangeLabels[this.currentRangeKey];
  }

  get pool(): Pool {
    return this.pools[this.currentRangeKey];
  }

  /** What a round practises: the ticked words, or without a tick as many as are asked for. */
  get displayWords(): TrainingWord[] {
    // The words keep the order of the pool, not that of ticking, and may be more than
    // selectedCount. Ticks whose keys are not in this pool count for nothing; if none match, the
    // first selectedCount words are used.
    const { words } = this.pool;
    const checked = words.filter((word) => this.ticks.has(word));
    return checked.length > 0 ? checked : words.slice(0, this.selectedCount);
  }

  /** Each range is there as soon as it has come: the whole book takes a slow network a while. */
  async loadData(): Promise<void> {
    this.pools = loadingPools();
    // Each run writes into the pools it began with, so the late answers of an earlier run land in
    // an object that nobody shows any more.
    const { pools } = this;
    // Both book ranges wait for this one read, as it sets workbookId. The id is therefore looked
    // up inside the callbacks; read any earlier, it could still be empty.
    const plan = this.readPlan();
    const reads: Record<WordRangeKey, Promise<WordFields[]>> = {
      today: plan.then(() => readBookRows(this.workbookId, MOST_WORDS, 'today')),
      review: readDueRows(MOST_WORDS),
      newwords: this.readCounted('newwords', readSavedRows),
      wrong: this.readCounted('wrong', readWrongRows),
      all: plan.then(() => readBookRows(this.workbookId, MOST_WORDS, 'all')),
    };
    const take = async (key: WordRangeKey) => {
      pools[key] = await this.poolOf(reads[key]);
      // Ticks follow only the range on show and only the newest run; otherwise a slow answer for
      // another range would reset what the learner has just ticked.
      if (pools === this.pools && key === this.currentRangeKey) this.autoCheck();
    };
    // poolOf has turned a failed read into an error pool by now, so one failing range does not cut
    // short the wait for the others.
    await Promise.all(wordRangeKeys.map(take));
  }

  chooseRange(key: WordRangeKey): void {
    // Choosing the same range again must not throw away ticks made by hand.
    if (key === this.currentRangeKey) return;
    this.currentRangeKey = key;
    this.autoCheck();
  }

  /** A second tap on the same number unticks all. */
  onCountTap(count: number): void {
    haptics.light();
    // After a custom 20, a tap on 20 is not a second tap: it drops the custom mark and ticks the
    // first 20 again.
    if (count === this.selectedCount && !this.isCustom) this.ticks.tickOnly([]);
    else this.setCount(count, false);
  }

  async openCustom(dialogs: Pick<ConfirmDialogHost, 'confirmDlgOpen'>, placeholder: string): Promise<void> {
    const count = await askCustomCount(dialogs, placeholder, MOST_WORDS);
    // 0 stands for a cancelled or unusable answer and leaves the number and the ticks as they
    // were.
    if (count) this.setCount(count, true);
  }

  openFullList(): void {
    haptics.light();
    const { currentRangeKey: rangeKey, currentRangeLabel: rangeLabel, selectedCount, workbookId, ticks } = this;
    const query = { rangeKey, rangeLabel, selectedCount, workbook_id: workbookId };
    platform.nav.push(pageAddress('/pages/learn/word-list-full', query)).then((list) => {
      // Keys are compared as strings, as wordKey makes them: a number 12 would never match "12".
      // Anything but an array is ignored.
      list.on('onConfirmSelect', (keys) => Array.isArray(keys) && (ticks.checkedSet = new Set(keys.map(String))));
      list.emit('initSelect', { selectedKeys: [...ticks.checkedSet] } satisfies HandedTicks);
    }, pageOpenFailed);
  }

  private setCount(count: number, isCustom: boolean): void {
    this.selectedCount = count;
    this.isCustom = isCustom;
    this.autoCheck();
  }

  private autoCheck(): void {
    // While the pool is loading it has no words, so this clears the ticks; loadData sets them once
    // the words are there. With 20 wanted and 13 in the pool, 13 are ticked.
    this.ticks.tickOnly(this.pool.words.slice(0, this.selectedCount));
  }

  private async poolOf(rows: Promise<WordFields[]>): Promise<Pool> {
    try {
      return ready((await rows).map(toTrainingWord));
    } catch (failure) {
      console.warn(`[${this.source}] loadData 失败`, failure);
      return failed(describeLoadError(failure));
    }
  }

  private async readPlan(): Promise<void> {
    const dashboard = await readDashboard(this.workbookId);
    // A learner without a book keeps workbookId and the counts as they stand; if that id is empty,
    // both book ranges come back empty.
    if (bookIdOf(dashboard)) {
      const plan: PlanFields = recordOf(dashboard.today_plan);
      this.workbookId = bookIdOf(dashboard);
      this.counts.today = nonNegativeSafeInt(plan.new_total);
      this.counts.review = nonNegativeSafeInt(plan.need_review);
      this.counts.all = bookSizeOf(dashboard);
    }
  }

  private async readCounted(key: 'newwords' | 'wrong', read: typeof readWrongRows): Promise<WordFields[]> {
    const { rows, total } = await read(MOST_WORDS);
    // This may be more than can be practised: of 730 saved words the count says 730, while the
    // pool gets 500.
    this.counts[key] = total;
    return rows;
  }
}
