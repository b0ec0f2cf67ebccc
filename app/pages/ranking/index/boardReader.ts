import { platform } from '../../../../platform/current';
import { leaderboardApi } from '../../../api/leaderboardApi';
import { describeLoadError } from '../../../api/request/loadError';
import { Latest } from '../../../utils/async/latest';
import { readToken, readUserInfo } from '../../../utils/login/storedLogin';
import { mediaUrl } from '../../../utils/pictures/mediaUrl';
import { type LeaderboardRow, readBeatPercent, readLeaderboardRow, RETRY_DELAYS_MS } from '../../../utils/ranking/rows';
import { getRankingScopeIdentity, isSameRankingScope, type RankingScopeIdentity } from '../../../utils/ranking/scope';
import { recordOf, textIn } from '../../../utils/records/fields';
import { finite } from '../../../utils/records/numbers';
import { positiveId } from '../../../utils/records/positiveId';
import {
  type BoardChoice,
  type BoardFields,
  isTimeout,
  mayPass,
  publicRankingRecent,
  requireBoard,
} from './boardAnswer';

const LIMIT = 50;

/** A failure that took longer is left to the learner. */
const FAST_FAILURE_MS = 4000;

export interface ShownBoard {
  rows: LeaderboardRow[];
  /** Unix seconds; 0 when the server did not say. */
  asOf: number;
  /** "stale": a recent board in the place of the current one. "failed": the same, after the current one could not be had. */
  status: 'ready' | 'stale' | 'failed';
}

/** The learner's own place, which only the server's answer of now can tell. */
interface OwnPlace extends Pick<LeaderboardRow, 'name' | 'avatar' | 'avatarFrameUrl'> {
  /** 0 without a place. */
  rank: number;
  value: number;
  beatPercent: number | null;
}

function readOwnPlace(data: BoardFields, rows: LeaderboardRow[]): OwnPlace {
  const user = readUserInfo(platform.storage);
  const ownRow = rows.find(({ isMe }) => isMe);
  return {
    name: ownRow?.name ?? textIn(user, 'nickname', 'username'),
    avatar: ownRow?.avatar || mediaUrl(textIn(user, 'avatar_full', 'avatar')),
    avatarFrameUrl: ownRow?.avatarFrameUrl ?? textIn(user, 'avatar_frame_url'),
    rank: positiveId(data.my_rank),
    value: finite(data.my_value),
    beatPercent: rows.length > 0 ? readBeatPercent(data.beat_percent) : null,
  };
}

/** Reads the chosen board while its page is in sight, and bridges waiting and failure with the last one of the past minute. */
export class BoardReader {
  choice: BoardChoice = { metric: 'words', period: 'all' };
  board: ShownBoard | null = null;
  mine: OwnPlace | null = null;
  loading = true;
  rankErrorMessage = '';
  /** What `board` was read for. It holds the login token: never store or log it. */
  private scope: (BoardChoice & { identity: RankingScopeIdentity }) | null = null;
  private readonly reads = new Latest({ anyLogin: true });
  private retries = 0;
  private retryTimer: ReturnType<typeof setTimeout> | undefined;

  /** Asked at the moment of a tap, too: the login may have changed since the page was drawn. */
  isShareReady(): boolean {
    return !this.loading && this.mine !== null && isSameRankingScope(this.scope?.identity);
  }

  refuseShare(): void {
    this.forget('账号或排行信息已变化，请重新加载后分享');
  }

  choose(change: Partial<BoardChoice>): void {
    this.choice = { ...this.choice, ...change };
    this.fetchLeaderboard();
  }

  fetchLeaderboard(): void {
    this.retries = 0;
    void this.readLeaderboard();
  }

  /** What stays on the screen is a recent board, no longer the current one. */
  stop(): void {
    clearTimeout(this.retryTimer);
    this.reads.drop();
    if (this.loading && this.scope) leaderboardApi.invalidateBoard({ ...this.scope, limit: LIMIT });
    this.loading = false;
    this.mine = null;
    if (this.board?.status === 'ready') this.board.status = 'stale';
  }

  private async readLeaderboard(): Promise<void> {
    this.stop();
    const isNewest = this.reads.join();
    const { choice } = this;
    const params = { ...choice, limit: LIMIT };
    const identity = getRankingScopeIdentity();
    const startedAt = Date.now();
    this.board = this.peek() ?? this.recentBoard('stale');
    Object.assign(this, { scope: { ...choice, identity }, loading: true, rankErrorMessage: '' });

    const read = async () => requireBoard(recordOf<BoardFields>((await leaderboardApi.board(params)).data), choice);
    const outcome = await read().then(
      (data) => ({ data }),
      (failure: unknown) => ({ failure }),
    );
    if (!isNewest()) return;
    this.loading = false;
    if (!isSameRankingScope(identity)) {
      this.forget('账号信息已更新，请重新加载');
      return this.queueRetry();
    }

    if ('data' in outcome) this.take(outcome.data);
    else this.fail(outcome.failure);
    const isWorthRetrying = 'data' in outcome ? !this.mine : mayPass(outcome.failure);
    if (isWorthRetrying && Date.now() - startedAt <= FAST_FAILURE_MS) this.queueRetry();
  }

  private take(data: BoardFields & { list: unknown[] }): void {
    const rows = data.list.map(readLeaderboardRow);
    const isReady = data.source_status === 'ready';
    this.board = { rows, asOf: positiveId(data.snapshot_as_of), status: isReady ? 'ready' : 'stale' };
    // A snapshot that the server has prepared knows the learner's place as well.
    if (isReady || data.snapshot_cache_status === 'stale_preview') this.mine = readOwnPlace(data, rows);
  }

  private fail(failure: unknown): void {
    console.error('[ranking] fetchLeaderboard 失败', failure);
    this.board = this.recentBoard('failed');
    this.rankErrorMessage = isTimeout(failure)
      ? '排行榜加载超时，请点击重试'
      : describeLoadError(failure, '排行数据暂不可用，请稍后重试');
  }

  private peek(): ShownBoard | null {
    const { list, snapshot_as_of: asOf } = recordOf<BoardFields>(
      leaderboardApi.peekBoard({ ...this.choice, limit: LIMIT })?.data,
    );
    if (!Array.isArray(list) || !publicRankingRecent(asOf)) return null;
    return { rows: list.map(readLeaderboardRow), asOf: Number(asOf), status: 'stale' };
  }

  private recentBoard(status: ShownBoard['status']): ShownBoard | null {
    const { board, scope, choice } = this;
    const isSame =
      scope?.metric === choice.metric && scope.period === choice.period && isSameRankingScope(scope.identity);
    return board && isSame && publicRankingRecent(board.asOf) ? { ...board, status } : null;
  }

  private forget(rankErrorMessage: string): void {
    Object.assign(this, { board: null, mine: null, rankErrorMessage });
  }

  private queueRetry(): void {
    const delayMs = RETRY_DELAYS_MS[this.retries];
    const isLoggedIn = () => readToken(platform.storage) !== '';
    if (!delayMs || !isLoggedIn()) return;
    this.retries += 1;
    this.retryTimer = setTimeout(() => isLoggedIn() && void this.readLeaderboard(), delayMs);
  }
}
