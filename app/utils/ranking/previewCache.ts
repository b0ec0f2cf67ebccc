/*
 * Keeps one small ranking preview in memory and in storage, bound to the login it was fetched for.
 * A read asks the server, checks and trims the answer, stores it and tells the listeners; a peek
 * shows the stored one without a request. Both first compare the current identity with the last
 * one seen, and a change drops the snapshot and the shared reads. Storage is treated as untyped
 * input, so a stored preview passes the same checks as an answer from the server.
 */
import type { ApiEnvelope } from '../../../contract/envelope';
import type { BoardRow, LeaderboardAnswer } from '../../../contract/leaderboard';
import type { KeyValueStore } from '../../../platform/platform';
import { getLoginEpoch } from '../login/loginEpoch';
import { isRecord, recordOf } from '../records/fields';
import { isWholeFrom } from '../records/numbers';
import { sha256Text } from '../text/sha256';
import { getRankingScopeIdentity, RankingFailure } from './scope';

interface RankingPreviewScope {
  metric: 'words';
  period: 'all';
  limit: number;
}

type RankingPreviewRow = Omit<BoardRow, 'is_me'>;

export interface RankingPreview {
  code: 1;
  data: {
    metric: 'words';
    period: 'all';
    source_status: 'ready' | 'stale';
    /** Unix seconds. */
    snapshot_as_of: number;
    list: RankingPreviewRow[];
  };
  /** It was kept on the phone. */
  preview_cached?: true;
}

export type RankingPreviewEvent = { type: 'identity' } | { type: 'snapshot'; response: RankingPreview };

/** The last good preview, as it survives a restart. */
interface RankingPreviewSnapshot {
  /**
   * A peek accepts 1 alone and forgets a snapshot with another number, so a change of shape needs
   * a new number here, in the check and where snapshots are made.
   */
  version: 1;
  account: string;
  /** A digest of the login's token. */
  session: string;
  frame: string;
  limit: number;
  response: RankingPreview;
}

const SNAPSHOT_KEY = 'ranking_home_preview_v1';
/**
 * In characters of JSON, checked when reading. Three rows with every text at its full length hold
 * 12,672 characters of text, about half of this.
 */
const MAX_SNAPSHOT_LENGTH = 24_000;
const MAX_ROWS = 3;
const NICKNAME_LENGTH = 128;
const URL_LENGTH = 2048;

/** The clocks of phone and server may differ a little. */
const AHEAD_MS = 5000;
/**
 * For an answer that has just arrived; the day below is for one shown again by peek. Both count
 * from the server's snapshot time, not from when the phone received it.
 */
const ANSWER_FRESH_MS = 60_000;
const SNAPSHOT_FRESH_MS = 24 * 60 * 60_000;

/** How long after it was counted a preview may be shown. */
export const previewLifeMs = (preview: RankingPreview): number =>
  preview.preview_cached ? SNAPSHOT_FRESH_MS : ANSWER_FRESH_MS;

const isFresh = ({ data }: RankingPreview, limitMs: number): boolean => {
  // In milliseconds, and negative when the server's clock is ahead: 4 seconds ahead gives -4000,
  // which passes, and 6 seconds gives -6000, which does not.
  const age = Date.now() - data.snapshot_as_of * 1000;
  return age >= -AHEAD_MS && age < limitMs;
};

/**
 * Missing fields get defaults, and any other board or more than three rows throws. Peek turns that
 * into null, while read rejects with it.
 */
function normalizeRankingPreviewScope(
  params: { metric?: unknown; period?: unknown; limit?: unknown } = {},
): RankingPreviewScope {
  const { metric = 'words', period = 'all', limit = MAX_ROWS } = params;
  if (metric !== 'words' || period !== 'all' || !isWholeFrom(limit, 1) || limit > MAX_ROWS) {
    throw new RankingFailure('ranking_preview_scope_invalid');
  }
  return { metric, period, limit };
}

/**
 * Copies the known fields only, so is_me and whatever else the server sends never reaches storage.
 * Ids, ranks and values must be whole numbers; texts are merely cut, and a missing one becomes
 * empty.
 */
function readRow(row: unknown): RankingPreviewRow | null {
  if (!isRecord<BoardRow>(row)) return null;
  const { user_id, rank, value } = row;
  if (!isWholeFrom(user_id, 1) || !isWholeFrom(rank, 1) || !isWholeFrom(value, 0)) return null;
  const cut = (field: keyof BoardRow, length: number) => String(row[field] ?? '').slice(0, length);
  return {
    user_id,
    rank,
    value,
    nickname: cut('nickname', NICKNAME_LENGTH),
    avatar: cut('avatar', URL_LENGTH),
    avatar_frame_url: cut('avatar_frame_url', URL_LENGTH),
  };
}

/** `null` for anything else than a whole preview: one bad row spoils it. */
export function normalizeRankingPreview(answer: unknown, limit: number): RankingPreview | null {
  const data = isRecord<ApiEnvelope>(answer) && answer.code === 1 ? answer.data : null;
  if (
    !isRecord<LeaderboardAnswer>(data) ||
    data.metric !== 'words' ||
    data.period !== 'all' ||
    !Array.isArray(data.list)
  )
    return null;
  const { source_status, snapshot_as_of } = data;
  if ((source_status !== 'ready' && source_status !== 'stale') || !isWholeFrom(snapshot_as_of, 1)) return null;

  const list = data.list.slice(0, limit).map(readRow);
  // The null check must come first, because the set of ids reads from each row. A repeated user
  // spoils the preview; an empty list passes.
  const isWhole = list.every((row) => row !== null) && new Set(list.map(({ user_id }) => user_id)).size === list.length;
  return isWhole ? { code: 1, data: { metric: 'words', period: 'all', source_status, snapshot_as_of, list } } : null;
}

/** The first places of the words of all time: kept for a day, so that the home shows them at once while it asks anew. */
export function createRankingPreviewCache(
  storage: () => KeyValueStore,
  fetcher: (scope: RankingPreviewScope) => Promise<ApiEnvelope>,
) {
  const listeners = new Set<(event: RankingPreviewEvent) => void>();
  // Requests under way by scope, so that callers asking for the same rows share one.
  const reads = new Map<string, Promise<RankingPreview | ApiEnvelope>>();
  let snapshot: RankingPreviewSnapshot | null = null;
  // Null until the first look, which therefore never counts as a change.
  let lastIdentity: string | null = null;

  const tell = (event: RankingPreviewEvent): void => {
    for (const listener of listeners) {
      try {
        // Each listener gets its own copy and its own try, so none can alter what the others see
        // or keep them from hearing it.
        listener(structuredClone(event));
      } catch (error) {
        console.error('[rankingPreview] a listener failed', error);
      }
    }
  };

  const forget = (): void => {
    snapshot = null;
    storage().remove(SNAPSHOT_KEY);
  };

  /** The first look after a start only remembers who it is: a snapshot from before may still be theirs. */
  const checkIdentity = () => {
    const { token, account, frame } = getRankingScopeIdentity(storage());
    const identity = JSON.stringify([token, account, getLoginEpoch(storage()), frame]);
    const isChanged = lastIdentity !== null && lastIdentity !== identity;
    // Set before anybody is told, so a listener that calls peek or read does not report the same
    // change again.
    lastIdentity = identity;
    if (isChanged) {
      // This cancels nothing: it lets the next read start its own request, while an old one fails
      // at its own identity check.
      reads.clear();
      forget();
      tell({ type: 'identity' });
    }
    // The owner is what may be written to storage, so it carries a digest in place of the token.
    return { identity, token, owner: { account, session: token && sha256Text(token), frame } };
  };

  const storedSnapshot = (): unknown => {
    const stored = storage().get(SNAPSHOT_KEY);
    return JSON.stringify(stored ?? null).length <= MAX_SNAPSHOT_LENGTH ? stored : null;
  };

  const keep = (kept: RankingPreviewSnapshot): void => {
    // Memory comes first, so the preview still serves when storage refuses it. The copy keeps it
    // apart from the object that read hands out.
    snapshot = structuredClone(kept);
    try {
      storage().set(SNAPSHOT_KEY, kept);
    } catch {
      // It serves until the app ends.
    }
  };

  const ask = async (scope: RankingPreviewScope, asked: string): Promise<RankingPreview | ApiEnvelope> => {
    const requireSameIdentity = () => {
      const now = checkIdentity();
      if (now.identity !== asked) throw new RankingFailure('ranking_preview_identity_changed');
      return now.owner;
    };
    // Checked on both sides of the request: before it, so that nothing is sent for a login that
    // has just ended, and after it, so that an answer for the old login is neither kept nor
    // announced.
    requireSameIdentity();
    const answer = await fetcher(scope);
    const owner = requireSameIdentity();

    const response = normalizeRankingPreview(answer, scope.limit);
    if (!response) {
      const status = recordOf<LeaderboardAnswer>(answer.data).source_status;
      if (status === 'ready' || status === 'stale') throw new RankingFailure('ranking_preview_invalid_response');
      // Such as a board that is still being counted: the page decides.
      return answer;
    }
    if (!isFresh(response, ANSWER_FRESH_MS)) throw new RankingFailure('ranking_preview_snapshot_expired');
    // Kept before the listeners hear of it, so one that peeks at once finds the new preview.
    if (owner.account && owner.session) keep({ version: 1, ...owner, limit: scope.limit, response });
    tell({ type: 'snapshot', response });
    return response;
  };

  return {
    peek(params: Parameters<typeof normalizeRankingPreviewScope>[0] = {}): RankingPreview | null {
      let scope: RankingPreviewScope;
      try {
        scope = normalizeRankingPreviewScope(params);
      } catch {
        return null;
      }
      // Must run before the snapshot is read, since a changed identity clears it.
      const { owner } = checkIdentity();
      const known = snapshot ?? storedSnapshot();
      // The limit must match too: a snapshot of three rows does not serve a peek for two, and is
      // forgotten like one of another login.
      const isOwn =
        isRecord<RankingPreviewSnapshot>(known) &&
        owner.account &&
        owner.session &&
        known.version === 1 &&
        known.account === owner.account &&
        known.session === owner.session &&
        known.frame === owner.frame &&
        known.limit === scope.limit;
      const response = isOwn ? normalizeRankingPreview(known.response, scope.limit) : null;
      if (!response || !isFresh(response, SNAPSHOT_FRESH_MS)) {
        forget();
        return null;
      }
      snapshot = { version: 1, ...owner, limit: scope.limit, response };
      // The mark goes on the returned copy only; it gives the page the day-long limit of
      // previewLifeMs.
      return { ...structuredClone(response), preview_cached: true };
    },

    async read(params: Parameters<typeof normalizeRankingPreviewScope>[0] = {}): Promise<RankingPreview | ApiEnvelope> {
      const scope = normalizeRankingPreviewScope(params);
      const { identity, token } = checkIdentity();
      if (!token) throw new RankingFailure('ranking_preview_login_required');
      const key = JSON.stringify(scope);
      const running = reads.get(key);
      if (running) return running;

      // Not before the caller has done what it is doing: it may just be changing the account.
      const read = Promise.resolve().then(() => ask(scope, identity));
      reads.set(key, read);
      const settle = () => {
        // After a change of identity a newer read may stand under the same key, and an older one
        // that ends must not remove it.
        if (reads.get(key) === read) reads.delete(key);
      };
      // Handles both outcomes, so this side branch never rejects; the failure reaches the callers
      // through the returned promise.
      read.then(settle, settle);
      return read;
    },

    subscribe(listener: (event: RankingPreviewEvent) => void): () => void {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
