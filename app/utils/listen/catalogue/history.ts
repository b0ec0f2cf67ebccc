import type { ListenHistoryRow } from '../../../../contract/listeningAnswers';
import { analytics } from '../../analytics/analytics';
import { within } from '../../async/within';
import { goTo } from '../../navigation/goTo';
import { type FieldsOf, textIn } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { FALLBACK_THUMB } from './levels';

const listenModeLabels = new Map([
  ['scene', '场景跟读'],
  ['video', '视频跟读'],
  ['article', '文章跟读'],
]);

export interface ListenHistoryCard {
  mode: string;
  modeName: string;
  refId: number;
  mediaId: number;
  name: string;
  thumb: string;
  time: string;
  /** Unix seconds; 0 when unknown. */
  lastTime: number;
  done: number;
  total: number;
  unit: string;
  times: number;
  pct: number;
}

type HistoryFields = FieldsOf<ListenHistoryRow, 'title' | 'cover' | 'count' | 'play_count' | 'pct'>;

export function readHistoryCard(row: HistoryFields): ListenHistoryCard {
  const mode = textIn(row, 'mode') || 'scene';
  const [done, total] = [positiveId(row.done), positiveId(row.total)];
  return {
    mode,
    modeName: listenModeLabels.get(mode) ?? listenModeLabels.get('scene')!,
    refId: positiveId(row.ref_id),
    mediaId: positiveId(row.media_id),
    name: textIn(row, 'name', 'title'),
    thumb: textIn(row, 'thumb', 'cover') || FALLBACK_THUMB,
    time: textIn(row, 'time'),
    lastTime: positiveId(row.last_time),
    done,
    total,
    unit: textIn(row, 'unit') || '句',
    times: Number(row.times ?? row.count ?? row.play_count ?? 1) || 0,
    pct: Number(row.pct ?? (total && Math.round((done / total) * 100))) || 0,
  };
}

function addressOf({ mode, refId, mediaId, name }: ListenHistoryCard): string {
  const title = `title=${encodeURIComponent(name)}`;
  if (mode === 'video') return `/pages/listen/video?id=${refId || ''}&${title}`;
  if (mode === 'article') return `/pages/listen/article-player?id=${refId || ''}&${title}`;
  if (mode === 'scene' && mediaId) return `/pages/listen/record-flow?media_id=${mediaId}&${title}`;
  return '/pages/listen/scene-list';
}

export const continueRecord = (card: ListenHistoryCard): void => void goTo(addressOf(card));

/** After this a list without the newest practice is better than none. */
const REPORT_PATIENCE_MS = 3000;
/** As many as a full queue makes. A storage that cannot be written keeps what was sent, and would never run empty. */
const MOST_BATCHES = 5;

async function flushAll(): Promise<void> {
  for (let batch = 0; batch < MOST_BATCHES; batch += 1) {
    if ((await analytics.flush()).sent === 0) return;
  }
}

/** The server makes the history of usage events, and must have those of just now before it is asked for it. */
export const reportPractice = (): Promise<void> => within(REPORT_PATIENCE_MS, 'timeout', flushAll()).catch(() => {});
