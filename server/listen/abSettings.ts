/*
 * Keeps the start and end of a learner's stretch, in milliseconds. Both methods ask the catalogue
 * first, so an unknown media is refused before the table is touched.
 */
import type { AbSetting } from '../../contract/listeningAnswers';
import type { Db } from '../database/database';
import { Refusal } from '../http/refusal';
import type { ListenCatalogue } from './catalogue';

/** A player's idea of the length differs a little from ours. */
const PAST_END_MS = 1000;

export const INVALID_STRETCH = 'AB 片段的时间有误，请重新选择';

/** The stretch that each learner repeats of a media. */
export class AbSettings {
  constructor(
    private readonly db: Db,
    private readonly catalogue: ListenCatalogue,
  ) {}

  of(userId: number, mediaId: number): AbSetting | null {
    this.catalogue.require('media', mediaId);
    const saved = this.db.prepare<unknown[], AbSetting>(
      'SELECT a_ms, b_ms FROM listen_ab_setting WHERE user_id = ? AND media_id = ?',
    );
    return saved.get(userId, mediaId) ?? null;
  }

  save(userId: number, mediaId: number, { a_ms, b_ms }: AbSetting): AbSetting {
    const { duration_ms } = this.catalogue.require('media', mediaId);
    // For a media of 60000 ms an end of 61000 passes and 61001 is refused. A stretch whose ends
    // are equal is refused too.
    if (a_ms < 0 || b_ms <= a_ms || b_ms > duration_ms + PAST_END_MS) throw new Refusal(INVALID_STRETCH);
    // The values go in by position, so they must follow the column order of the table.
    this.db.prepare('INSERT OR REPLACE INTO listen_ab_setting VALUES (?, ?, ?, ?)').run(userId, mediaId, a_ms, b_ms);
    return { a_ms, b_ms };
  }
}
