import type { ApiEnvelope } from '../../../contract/envelope';
import type { LeaderboardAnswer } from '../../../contract/leaderboard';
import type { KeyValueStore } from '../../../platform/platform';
import { isRecord } from '../records/fields';
import { dropOldest } from '../storage/dropOldest';
import { getRankingScopeIdentity, RankingFailure } from './scope';

export interface BoardParams {
  metric?: string;
  period?: string;
  limit?: number;
}

type BoardFetcher = (params: BoardParams) => Promise<ApiEnvelope>;

const FRESH_MS = 30_000;
const MAX_READY_BOARDS = 6;

const withDefaults = ({ metric, period, limit }: BoardParams) => ({
  metric: metric || 'words',
  period: period || 'all',
  limit: Number(limit) || 50,
});

const boardKey = (params: BoardParams): string => JSON.stringify(Object.values(withDefaults(params)));

/** The words of all time are the board that every page asks for first: it is given less time than the others. */
export function boardReadTimeoutMs(params: BoardParams): number {
  const { metric, period } = withDefaults(params);
  return metric === 'words' && period === 'all' ? 14_000 : 32_000;
}

function isReady({ code, data }: ApiEnvelope, params: BoardParams): boolean {
  const { metric, period } = withDefaults(params);
  return (
    code === 1 &&
    isRecord<LeaderboardAnswer>(data) &&
    data.source_status === 'ready' &&
    data.metric === metric &&
    data.period === period &&
    Array.isArray(data.list)
  );
}

/** A request that settles once: by its answer, by its time or by whoever ends it. */
class BoardRead {
  readonly answer: Promise<ApiEnvelope>;
  isOpen = true;
  readonly #startedAt = Date.now();
  readonly #timer;
  #resolve: (answer: ApiEnvelope) => void = () => {};
  #reject: (failure: unknown) => void = () => {};

  constructor(
    private readonly timeoutMs: number,
    private readonly settled: () => void,
  ) {
    this.answer = new Promise((resolve, reject) => {
      this.#resolve = resolve;
      this.#reject = reject;
    });
    this.#timer = setTimeout(() => this.fail('ranking_board_timeout'), timeoutMs);
  }

  /** A phone that slept runs its timers late. */
  isLate(): boolean {
    return Date.now() - this.#startedAt >= this.timeoutMs;
  }

  finish(answer: ApiEnvelope): void {
    if (this.#close()) this.#resolve(answer);
  }

  fail(failure: unknown): void {
    if (this.#close()) this.#reject(typeof failure === 'string' ? new RankingFailure(failure) : failure);
  }

  #close(): boolean {
    if (!this.isOpen) return false;
    this.isOpen = false;
    clearTimeout(this.#timer);
    this.settled();
    return true;
  }
}

/** Full boards: one request at a time for each, and a ready one is shown again at once for half a minute. All belong to one learner. */
export function createBoardReadCache(storage: () => KeyValueStore, fetcher: BoardFetcher) {
  const ready = new Map<string, { answer: ApiEnvelope; storedAt: number }>();
  const reads = new Map<string, BoardRead>();
  let lastScope = '';

  /** What belongs to another learner ends here. */
  const checkScope = (): void => {
    const scope = JSON.stringify(getRankingScopeIdentity(storage()));
    if (scope === lastScope) return;
    lastScope = scope;
    ready.clear();
    for (const read of [...reads.values()]) read.fail('ranking_scope_changed');
  };

  const keep = (key: string, answer: ApiEnvelope): void => {
    ready.set(key, { answer: structuredClone(answer), storedAt: Date.now() });
    dropOldest(ready, MAX_READY_BOARDS);
  };

  const ask = async (read: BoardRead, key: string, params: BoardParams): Promise<void> => {
    checkScope();
    if (!read.isOpen) return;
    const answer = await fetcher({ ...params });
    if (read.isLate()) read.fail('ranking_board_timeout');
    checkScope();
    if (!read.isOpen) return;
    if (isReady(answer, params)) keep(key, answer);
    read.finish(answer);
  };

  return {
    peek(params: BoardParams = {}): ApiEnvelope | null {
      checkScope();
      const board = ready.get(boardKey(params));
      return board && Date.now() - board.storedAt < FRESH_MS ? structuredClone(board.answer) : null;
    },

    read(params: BoardParams = {}): Promise<ApiEnvelope> {
      checkScope();
      const key = boardKey(params);
      const running = reads.get(key);
      if (running && !running.isLate()) return running.answer;
      running?.fail('ranking_board_timeout');

      const read = new BoardRead(boardReadTimeoutMs(params), () => reads.delete(key));
      reads.set(key, read);
      // Not before the caller has done what it is doing: it may just be changing the account.
      Promise.resolve()
        .then(() => ask(read, key, params))
        .catch((failure: unknown) => read.fail(failure));
      return read.answer;
    },

    invalidate(params: BoardParams = {}): void {
      reads.get(boardKey(params))?.fail('ranking_read_cancelled');
    },
  };
}
