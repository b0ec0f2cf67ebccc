import type { BoardRow } from '../../../contract/leaderboard';
import { mediaUrl } from '../pictures/mediaUrl';
import { recordOf, textIn } from '../records/fields';
import { finite } from '../records/numbers';
import { positiveId } from '../records/positiveId';
import { withinPercent } from '../statistics/numbers';
import { grouped } from '../text/grouped';
import { clockText, monthDayText } from '../time/timeText';

/** A place on a board, as it is shown. */
export interface LeaderboardRow {
  rowKey: string;
  rank: number;
  name: string;
  /** Words or points, with their thousands grouped. */
  score: string;
  avatar: string;
  avatarFrameUrl: string;
  isMe: boolean;
}

export const metricLabels = { words: '背词榜', points: '积分榜' } as const;
export const periodLabels = { all: '总榜', month: '月榜', week: '周榜' } as const;

export function readLeaderboardRow(item: unknown, index: number): LeaderboardRow {
  const row = recordOf<BoardRow>(item);
  const userId = positiveId(row.user_id);
  return {
    rowKey: userId ? `user:${userId}` : `position:${index}`,
    rank: positiveId(row.rank) || index + 1,
    name: textIn(row, 'nickname') || `用户${userId || ''}`,
    score: grouped(finite(row.value)),
    avatar: mediaUrl(textIn(row, 'avatar')),
    avatarFrameUrl: mediaUrl(textIn(row, 'avatar_frame_url')),
    isMe: Boolean(row.is_me),
  };
}

/** Whole percent; `null` where the board does not say. */
export const readBeatPercent = (value: unknown): number | null =>
  value === null || value === undefined ? null : Math.round(withinPercent(value));

/** When a board was counted, on the phone's clock: "3月7日 09:05". */
export const snapshotMinute = (time: number): string => `${monthDayText(time)} ${clockText(time)}`;

/** How long a page waits before it asks for a board again by itself, the first and the second time. */
export const RETRY_DELAYS_MS = [1000, 3000] as const;
