/*
 * Makes codes for listening material and turns a code back into a small preview. A stored share
 * holds only the kind and id of its target, so a guest sees the material as the catalogue has it
 * at the time of the visit.
 */
import { randomBytes } from 'node:crypto';
import type { ListenLine } from '../../contract/listening';
import { type Clock, seconds } from '../clock';
import { type Db, inTransaction } from '../database/database';
import type { ListenCatalogue } from './catalogue';

type SharedKind = 'scene' | 'media' | 'article';

/** What a guest may see of it. */
export interface SharePreview {
  title: string;
  about: string;
  cover: string;
  lines: ListenLine[];
}

/**
 * In seconds, like the clock values it is added to: 2,592,000. The page for dead links names the
 * 30 days in its text, so the two change together.
 */
const VALID_S = 30 * 86_400;
const SHOWN_LINES = 4;

/** Short links to something to listen to. */
export class ListenShares {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly catalogue: ListenCatalogue,
  ) {}

  create(userId: number, kind: SharedKind, id: number): { code: string; expires_at: number } {
    this.catalogue.require(kind, id);
    const now = seconds(this.clock);
    // Eight random bytes make 16 hex digits in lower case, which is why preview lowers the code
    // before it looks.
    const share = { code: randomBytes(8).toString('hex'), expires_at: now + VALID_S };
    inTransaction(this.db, () => {
      // Only this learner's expired shares go. A share is over in the very second of expires_at,
      // here as in preview.
      this.db.prepare('DELETE FROM listen_share WHERE user_id = ? AND expires_at <= ?').run(userId, now);
      this.db
        .prepare('INSERT INTO listen_share (code, user_id, kind, target_id, expires_at) VALUES (?, ?, ?, ?, ?)')
        .run(share.code, userId, kind, id, share.expires_at);
    });
    return share;
  }

  /** Nothing for a code that is unknown or expired, or whose material is gone. */
  preview(code: string): SharePreview | undefined {
    const share = this.db
      .prepare<unknown[], { kind: SharedKind; target_id: number }>(
        'SELECT kind, target_id FROM listen_share WHERE code = ? AND expires_at > ?',
      )
      .get(code.toLowerCase(), seconds(this.clock));
    const shared = share && this.catalogue.find(share.kind, share.target_id);
    if (!shared) return undefined;
    // A scene has no lines of its own and is shown by those of its first dialogue; without a
    // dialogue the list is empty.
    const lines = 'lines' in shared ? shared.lines : (this.catalogue.dialoguesOf(shared)[0]?.lines ?? []);
    return { title: shared.title, about: shared.about, cover: shared.cover, lines: lines.slice(0, SHOWN_LINES) };
  }
}
