/*
 * Derives the practice history from usage events. An event is resolved to a catalogue material and
 * then written as a visit, as recorded lines and as a practiser; the list joins visits and lines
 * with the catalogue, and the heat reads counts of learners. Opening alone creates no row: it
 * marks an existing one, so that the next practice counts as a new visit.
 */
import { getChinaMinute } from '../../contract/businessDate';
import type { ListenMaterial } from '../../contract/listening';
import type { ListenHistoryRow } from '../../contract/listeningAnswers';
import type { UsageEvent } from '../analytics/usageEvents';
import { businessDay, type Clock, seconds } from '../clock';
import type { Db } from '../database/database';
import type { Slice } from '../http/paging';
import { isVideo, type ListenCatalogue, type ListenKind } from './catalogue';

type MaterialKind = 'media' | 'article';
/**
 * Leaves out topic, because practice of a dialogue is counted under its media id, its scene and
 * its group.
 */
export type HeatKind = Exclude<ListenKind, 'topic'>;

/** By the content type of an event. */
const materialKinds = new Map<unknown, MaterialKind>([
  ['scene', 'media'],
  ['video', 'media'],
  ['article', 'article'],
]);

interface HistoryRow {
  kind: MaterialKind;
  target_id: number;
  times: number;
  last_time: number;
}

export const historyEvents = ['listen_material_open', 'listen_play_start', 'listen_record_finish'] as const;

/** What each learner has practised. No page reports it: it follows from the usage events of the listening pages. */
export class ListenHistory {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly catalogue: ListenCatalogue,
  ) {}

  /** For each new event once, inside the transaction that keeps it. */
  follow(userId: number, event: UsageEvent): void {
    // A scene event carries the media id of a dialogue, not a scene id. An unknown type, an id
    // that is not text or one the catalogue lacks ends the call without a write.
    const kind = materialKinds.get(event['target_type']);
    const id = event['target_id'];
    const material = kind && typeof id === 'string' ? this.catalogue.find(kind, Number(id)) : undefined;
    if (!kind || !material) return;
    if (event.event_name === 'listen_material_open') {
      // Without a row this changes nothing, so a first visit still starts at 1.
      this.db
        .prepare('UPDATE listen_history SET is_reopened = 1 WHERE user_id = ? AND kind = ? AND target_id = ?')
        .run(userId, kind, material.id);
    } else if (event.event_name === 'listen_play_start') {
      this.#practise(userId, kind, material.id, event.occurred_at);
    } else if (event.event_name === 'listen_record_finish') {
      this.#practise(userId, kind, material.id, event.occurred_at);
      const mark = this.db.prepare('INSERT OR IGNORE INTO listen_recorded_line VALUES (?, ?)');
      for (const line of recordedLines(event, kind, material)) mark.run(userId, line.id);
    }
  }

  /** Newest first. A learner has a row a material at most, so all of theirs are few. */
  list(userId: number, { limit, offset }: Slice): ListenHistoryRow[] {
    const rows = this.db
      .prepare<[number], HistoryRow>(
        'SELECT kind, target_id, times, last_time FROM listen_history WHERE user_id = ? ORDER BY last_time DESC, turn DESC',
      )
      .all(userId);
    const lines = this.db.prepare<[number], number>('SELECT line_id FROM listen_recorded_line WHERE user_id = ?');
    // The marks name no material, so done is right as long as line ids are unique across the
    // catalogue.
    const recorded = new Set(lines.pluck().all(userId));
    // Rows whose material has left the catalogue go before the slice is cut; otherwise a page
    // could come out short.
    const shown = rows.flatMap((row) => {
      const material = this.catalogue.find(row.kind, row.target_id);
      return material ? { ...row, material } : [];
    });
    return shown.slice(offset, offset + limit).map(({ kind, material, times, last_time }) => ({
      mode: kind === 'article' ? 'article' : isVideo(material) ? 'video' : 'scene',
      ref_id: material.id,
      media_id: kind === 'media' ? material.id : 0,
      name: material.title,
      thumb: material.cover,
      times,
      last_time,
      time: this.#timeText(last_time),
      done: material.lines.filter(({ id }) => recorded.has(id)).length,
      total: material.lines.length,
      unit: '句',
    }));
  }

  /** How many learners have practised each thing of a kind. */
  heat(kind: HeatKind): Map<number, number> {
    const rows = this.db.prepare<[string], [number, number]>(
      'SELECT target_id, learners FROM listen_heat WHERE kind = ?',
    );
    // Raw rows are pairs of id and count, which is what the Map constructor takes.
    return new Map(rows.raw().all(kind));
  }

  #practise(userId: number, kind: MaterialKind, id: number, occurredAt: number): void {
    // A phone's clock may be wrong.
    const time = Math.max(0, Math.min(occurredAt, seconds(this.clock)));
    // Play, play, open, open, record gives times 1, 1, then the mark, then 2. The right sides of
    // SET see the old row, so times adds the mark before it is cleared. An older event cannot move
    // last_time back, and turn grows with each practice to order rows within one second.
    this.db
      .prepare(
        `INSERT INTO listen_history (user_id, kind, target_id, times, is_reopened, last_time, turn)
         VALUES (@userId, @kind, @id, 1, 0, @time,
           (SELECT COALESCE(MAX(turn), 0) + 1 FROM listen_history WHERE user_id = @userId))
         ON CONFLICT DO UPDATE SET times = times + is_reopened, is_reopened = 0,
           last_time = MAX(last_time, excluded.last_time), turn = excluded.turn`,
      )
      .run({ userId, kind, id, time });

    const count = this.db.prepare('INSERT OR IGNORE INTO listen_practiser VALUES (?, ?, ?)');
    count.run(userId, kind, id);
    const media = kind === 'media' ? this.catalogue.find(kind, id) : undefined;
    // A dialogue also counts for its scene and group; a video stops here.
    const scene = media && !isVideo(media) && this.catalogue.find('scene', media.scene_id);
    if (!scene) return;
    count.run(userId, 'scene', scene.id);
    count.run(userId, 'group', scene.group_id);
  }

  #timeText(time: number): string {
    // A clock fixed at the given time lets businessDay name its day. The lookup has a word for
    // today and yesterday; another day shows as its date, without the minute.
    const day = businessDay({ now: () => time * 1000 });
    const name = { [businessDay(this.clock)]: '今天', [businessDay(this.clock, -1)]: '昨天' }[day];
    return name ? `${name} ${getChinaMinute(time * 1000).slice(11)}` : day;
  }
}

/** The line that a take names. A take of an article that names none is of the whole, and counts if it is long enough to be that. */
function recordedLines({ props, duration_ms }: UsageEvent, kind: MaterialKind, material: ListenMaterial) {
  const lineId = (props as { line_id?: unknown } | null | undefined)?.line_id;
  // A line of another material matches nothing, so such a take is practice but records no line.
  if (lineId) return material.lines.filter(({ id }) => id === lineId);
  // For an article of 60000 ms a take of 30000 counts and one of 29999 does not.
  const isWhole = kind === 'article' && typeof duration_ms === 'number' && duration_ms * 2 >= material.duration_ms;
  return isWhole ? material.lines : [];
}
