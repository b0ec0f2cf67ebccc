import { platform } from '../../../../platform/current';
import { describeLoadError } from '../../../api/request/loadError';
import { Latest } from '../../async/latest';
import {
  type AccountIdentity,
  captureRequestIdentity,
  getAccountIdentity,
  isAccountIdentityCurrent,
  isSameRequestIdentity,
  type RequestIdentity,
} from '../../login/identity';
import type { TrainingWord } from '../trainingWord';
import { failed, loading, type Pool, ready } from './pool';
import * as readers from './readers';
import { allSourceKeys, type SourceKey, trainingSourceKeys } from './sourceTable';

/** A claim to a source. The later one wins, whichever answer arrives first. */
interface SourceReadOwner {
  epoch: number;
  identity: RequestIdentity;
}

type LoadedKey = (typeof trainingSourceKeys)[number];
type Reader = (isWanted: readers.Guard) => Promise<TrainingWord[]>;

/** The six lists from which a round of spelling or dictation may take its words. */
export class WordSources {
  pools = Object.fromEntries(allSourceKeys.map((key) => [key, loading()])) as Record<SourceKey, Pool>;
  /** The book of the book source. */
  workbookId = '';
  /** The book that the page was opened with; empty for the current one. */
  todayWorkbookId = '';
  /** The login whose due words are in the review pool. */
  trainingReviewContext: AccountIdentity | null = null;

  private sourceReadOwners: Partial<Record<LoadedKey, SourceReadOwner>> = {};
  private sourceReadEpoch = 0;
  private readonly reviewLoads = new Latest({ anyLogin: true });
  private sourceLoadDisposed = false;

  sourceCountText(key: SourceKey): string {
    const { state, words } = this.pools[key];
    return { loading: '加载中…', error: '暂不可用', ready: `${words.length} 词` }[state];
  }

  /** Whatever is on its way is dropped. */
  dispose(): void {
    this.sourceLoadDisposed = true;
  }

  async loadTrainingSources(): Promise<void> {
    const askedId = this.workbookId;
    const dashboard = readers.readDashboard(askedId);
    const reads: Record<LoadedKey, Reader> = {
      today: async (isWanted) => readers.readTodayWords(await dashboard, isWanted),
      book: async (isWanted) => {
        const bookId = askedId || readers.requireBookId(await dashboard);
        if (isWanted()) this.workbookId = bookId;
        return readers.readBookWords(bookId, isWanted);
      },
      collect: readers.readDefaultFolder,
      wrong: readers.readWrongWords,
      history: readers.readHistoryWords,
    };
    const owners = await Promise.all(trainingSourceKeys.map((key) => this.load(key, reads[key])));
    trainingSourceKeys.forEach((key, at) => {
      const owner = owners[at]!;
      if (this.holds(key, owner) && !this.isSourceReadCurrent(key, owner))
        this.pools[key] = failed('账号已变化，请返回重新进入');
    });
  }

  async loadTodayTrainingSource(): Promise<void> {
    await this.load('today', async (isWanted) =>
      readers.readTodayWords(await readers.readDashboard(this.todayWorkbookId), isWanted),
    );
  }

  /** Answers whether the due words are in the pool. */
  async loadTrainingReview(): Promise<boolean> {
    const isNewest = this.reviewLoads.begin();
    const identity = getAccountIdentity(platform.storage);
    const isLatest = () => isNewest() && !this.sourceLoadDisposed;
    const isCurrent = () => isLatest() && isAccountIdentityCurrent(platform.storage, identity);
    this.pools.review = loading();
    this.trainingReviewContext = null;
    const words = await readers.readDueWords(isCurrent).catch(() => null);
    if (words && isCurrent()) {
      this.pools.review = ready(words);
      this.trainingReviewContext = identity;
      return true;
    }
    if (isLatest()) this.pools.review = failed('待复习列表加载失败，请重新加载');
    return false;
  }

  /** Fills a source with what the learner has picked. A pick that another has overtaken leaves its source loading. */
  async loadPicked(key: 'book' | 'collect', id: string, isWanted: readers.Guard): Promise<Pool['state']> {
    const owner = this.claimSourceRead(key);
    const isCurrent = () => isWanted() && this.isSourceReadCurrent(key, owner);
    const read = key === 'book' ? readers.readBookWords(id, isCurrent) : readers.readPickedFolder(id);
    const pool = await read.then(ready, () => failed('该范围单词加载失败，请重新选择或加载'));
    if (!isCurrent()) return 'loading';
    this.pools[key] = pool;
    if (key === 'book' && pool.state === 'ready') this.workbookId = id;
    return pool.state;
  }

  private async load(key: LoadedKey, read: Reader): Promise<SourceReadOwner> {
    const owner = this.claimSourceRead(key);
    const isCurrent = () => this.isSourceReadCurrent(key, owner);
    const pool = await read(isCurrent).then(ready, (failure: unknown) =>
      failed(describeLoadError(failure, '该范围单词加载失败，请重新加载')),
    );
    if (isCurrent()) this.pools[key] = pool;
    return owner;
  }

  /** The words of an earlier login must not be practised under this one. */
  private claimSourceRead(key: LoadedKey): SourceReadOwner {
    for (const other of trainingSourceKeys) {
      const earlier = this.sourceReadOwners[other];
      if (earlier && !isSameRequestIdentity(earlier.identity, platform.storage))
        this.pools[other] = failed('账号已变化，请重新加载该范围');
    }
    const owner = { epoch: ++this.sourceReadEpoch, identity: captureRequestIdentity(platform.storage) };
    this.sourceReadOwners[key] = owner;
    this.pools[key] = loading();
    return owner;
  }

  private holds(key: LoadedKey, { epoch }: SourceReadOwner): boolean {
    return !this.sourceLoadDisposed && this.sourceReadOwners[key]?.epoch === epoch;
  }

  private isSourceReadCurrent(key: LoadedKey, owner: SourceReadOwner): boolean {
    return this.holds(key, owner) && isSameRequestIdentity(owner.identity, platform.storage);
  }
}
