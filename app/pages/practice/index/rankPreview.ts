import { platform } from '../../../../platform/current';
import { leaderboardApi } from '../../../api/leaderboardApi';
import { Latest } from '../../../utils/async/latest';
import { readToken } from '../../../utils/login/storedLogin';
import { previewLifeMs, type RankingPreview, type RankingPreviewEvent } from '../../../utils/ranking/previewCache';
import { type LeaderboardRow, readLeaderboardRow, RETRY_DELAYS_MS } from '../../../utils/ranking/rows';

type Timer = ReturnType<typeof setTimeout> | undefined;

interface ShownPreview {
  rows: LeaderboardRow[];
  /** Unix seconds. */
  countedAt: number;
  /** "stored": kept on the phone from an earlier answer. "stale": the server itself has no newer one. */
  source: 'fresh' | 'stale' | 'stored';
}

/**
 * The first three of the leaderboard, for as long as the home is in sight. The cache checks every answer and tells of each good one, whoever
 * asked for it: so a load that ends by itself has brought nothing.
 */
export class RankPreview {
  board: ShownPreview | null = null;
  rankLoading = true;
  rankError = false;
  private readonly reads = new Latest({ anyLogin: true });
  private retries = 0;
  private retryTimer: Timer;
  private expiryTimer: Timer;
  private unsubscribe = (): void => {};

  start(): void {
    this.stop();
    this.refreshRankTop();
    this.unsubscribe = leaderboardApi.subscribePreview((event) => this.hear(event));
  }

  stop(): void {
    this.unsubscribe();
    this.dropWork();
  }

  refreshRankTop(): void {
    this.retries = 0;
    void this.loadRankTop();
  }

  private async loadRankTop(): Promise<void> {
    // First: a look at the cache may tell of another login.
    const stored = leaderboardApi.peekPreview();
    this.dropWork();
    const isNewest = this.reads.join();
    this.show(stored);
    this.rankLoading = true;
    this.rankError = false;
    await leaderboardApi.preview().catch(() => {});
    if (!isNewest()) return;
    this.rankLoading = false;
    this.rankError = true;
    this.show(leaderboardApi.peekPreview());
    this.queueRetry();
  }

  private hear(event: RankingPreviewEvent): void {
    this.dropWork();
    this.show(event.type === 'snapshot' ? event.response : null);
    this.rankError = event.type === 'identity';
    if (this.board?.source === 'fresh') this.retries = 0;
    else this.queueRetry();
  }

  private show(preview: RankingPreview | null): void {
    clearTimeout(this.expiryTimer);
    this.board = null;
    if (!preview) return;
    const { list, snapshot_as_of: countedAt, source_status: status } = preview.data;
    const fromServer = status === 'ready' ? 'fresh' : 'stale';
    this.board = {
      rows: list.map(readLeaderboardRow),
      countedAt,
      source: preview.preview_cached ? 'stored' : fromServer,
    };
    this.expiryTimer = setTimeout(() => this.expire(), countedAt * 1000 + previewLifeMs(preview) - Date.now());
  }

  /** A board that has grown old gives way to the stored one, and is asked for anew. */
  private expire(): void {
    this.show(leaderboardApi.peekPreview());
    if (!this.board) this.rankError = true;
    if (!this.rankLoading) this.queueRetry();
  }

  private queueRetry(): void {
    const delayMs = RETRY_DELAYS_MS[this.retries];
    if (!delayMs || this.retryTimer || !readToken(platform.storage)) return;
    this.retries += 1;
    this.retryTimer = setTimeout(() => void this.loadRankTop(), delayMs);
  }

  private dropWork(): void {
    this.reads.drop();
    this.rankLoading = false;
    clearTimeout(this.retryTimer);
    clearTimeout(this.expiryTimer);
    this.retryTimer = undefined;
  }
}
