/*
 * Stores the recordings that learners publish for dictionary entries, and serves them in pages
 * together with their likes. A draft passes through checks against the dictionary and the
 * learner's uploads before its row is written as approved. Reads go through audited_pronunciation,
 * while inserts and deletes address the table pronunciation itself. Likes are switched in a
 * transaction that also runs the registered listeners, so a listener has to be registered before
 * the like that it should hear.
 */
import type { LikeAnswer } from '../../contract/comment';
import type { AuditStatus, PronunciationPage, PronunciationRow, RecordingAudit } from '../../contract/pronunciation';
import { seconds, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import { toggleMark } from '../database/marks';
import type { Dictionary } from '../dictionary/dictionary';
import type { Slice } from '../http/paging';
import { Refusal } from '../http/refusal';
import type { Uploads } from '../uploads/uploads';

interface RecordingDraft {
  entry_id: number;
  attachment_id: number;
  audio_path: string;
}

/**
 * A row as the query yields it: EXISTS gives 0 or 1 instead of a boolean, and the two flags on
 * ownership are not selected but worked out in `list`.
 */
type Row = Omit<PronunciationRow, 'is_liked' | 'can_delete' | 'is_owner'> & { is_liked: 0 | 1 };

interface RecordingRow {
  user_id: number;
  attachment_id: number | null;
  audit_status: AuditStatus;
}

interface Like {
  /** Of the recording. */
  id: number;
  owner: number;
  liker: number;
}

/**
 * Given both for a recording that is not found and for one that is not approved, so the caller
 * cannot tell the two apart.
 */
const GONE = '该录音已删除';

/** One syllable, said quickly. */
const SHORTEST_WORD_SECONDS = 0.25;

/** The word card records for a minute at most, which takes 2 MB also without compression. */
const LARGEST_TAKE_BYTES = 4_194_304;

/** How learners say a word. Others hear what is approved, and each person all that is theirs. */
export class Pronunciations {
  readonly #likeListeners: ((like: Like) => void)[] = [];

  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly dictionary: Dictionary,
    private readonly uploads: Uploads,
  ) {}

  list(viewer: number, entryId: number, sort: 'latest' | 'hot', { limit, offset }: Slice): PronunciationPage {
    // Shared by the count and the page, so that `total` counts the very rows that can be paged
    // through. A change to the condition has to keep its two placeholders in this order: entry,
    // then viewer.
    const rows = `FROM audited_pronunciation p JOIN user u ON u.id = p.user_id
      WHERE p.entry_id = ? AND (p.audit_status = 'approved' OR p.user_id = ?)`;
    const total = this.db.prepare<unknown[], number>(`SELECT COUNT(*) ${rows}`).pluck().get(entryId, viewer)!;
    // The placeholders are filled by position: the viewer for `is_liked`, then entry and viewer
    // for the shared condition, then the slice. Creation time and id also break ties among equally
    // liked takes, so rows do not swap places between pages. Of two takes with 3 likes from the
    // same second, the one with the higher id comes first.
    const list = this.db
      .prepare<unknown[], Row>(
        `SELECT p.id, p.audio_path AS audio_url, u.nickname, p.user_id, u.avatar, u.avatar_frame_url, p.createtime,
           p.audit_status, (SELECT COUNT(*) FROM pronunciation_like l WHERE l.target_id = p.id) AS like_count,
           EXISTS (SELECT 1 FROM pronunciation_like l WHERE l.target_id = p.id AND l.user_id = ?) AS is_liked
         ${rows} ORDER BY ${sort === 'hot' ? 'like_count DESC, ' : ''} p.createtime DESC, p.id DESC LIMIT ? OFFSET ?`,
      )
      .all(viewer, entryId, viewer, limit, offset)
      .map((row) => {
        const isOwner = row.user_id === viewer;
        return { ...row, is_liked: row.is_liked === 1, is_owner: isOwner, can_delete: isOwner };
      });
    return { list, total };
  }

  /** Publishes an uploaded take. That it is the learner's own and real sound is all that is reviewed. */
  async create(userId: number, draft: RecordingDraft): Promise<RecordingAudit> {
    // An id of 0 counts as missing here. The checks run in order and the first that fails decides
    // the answer.
    if (!draft.entry_id) throw new Refusal('entry_id_required');
    if (!this.dictionary.hitOf(draft.entry_id)) throw new Refusal('entry_not_found');
    if (!draft.attachment_id) throw new Refusal('attachment_id_required');
    const take = this.uploads.own(userId, draft.attachment_id);
    if (!take) throw new Refusal('attachment_not_owned');
    // Id and address must lead to the same upload of this learner. An address that leads to none
    // gives undefined, which differs from every id and is refused as well.
    if (this.uploads.ownByUrl(userId, draft.audio_path)?.id !== take.id) throw new Refusal('audio_path_required');
    // Size is compared before the sound is measured, so an oversized take is refused without that
    // work. Exactly 4,194,304 bytes still pass.
    if (take.bytes > LARGEST_TAKE_BYTES) throw new Refusal('audio_too_long');
    const length = await this.uploads.lengthOf(userId, take);
    // Has to come before the next check: 0 is also below 0.25 and would be reported as too short
    // instead of as a wrong format. A take of 0.2 seconds gets past this line and is refused by
    // the next.
    if (length === 0) throw new Refusal('audio_format_invalid');
    if (length < SHORTEST_WORD_SECONDS) throw new Refusal('audio_too_short');
    // The path stored is that of the upload, not the text that was sent. The result of `add` is
    // not used, so a repeated request gets the same answer as the first.
    this.add({ entryId: draft.entry_id, userId, attachmentId: take.id, audioPath: take.path });
    return { audit_status: 'approved' };
  }

  /** A take is published once, also when the phone asks again because no answer arrived. */
  add(recording: {
    entryId: number;
    userId: number;
    attachmentId?: number;
    audioPath: string;
    createtime?: number;
  }): number {
    // A second insert with the same attachment does nothing. Recordings without an attachment
    // store NULL, which conflicts with no other NULL in a unique index, so each of them gets its
    // own row.
    const { lastInsertRowid } = this.db
      .prepare(
        `INSERT INTO pronunciation (entry_id, user_id, attachment_id, audio_path, audit_status, createtime)
         VALUES (?, ?, ?, ?, 'approved', ?) ON CONFLICT (attachment_id) DO NOTHING`,
      )
      .run(
        recording.entryId,
        recording.userId,
        recording.attachmentId ?? null,
        recording.audioPath,
        recording.createtime ?? seconds(this.clock),
      );
    return Number(lastInsertRowid);
  }

  /** Nobody can hear it again: the sound goes, too. */
  async remove(userId: number, id: number): Promise<void> {
    const row = this.#row(id);
    // Deleting what is already gone succeeds silently, so the request can be repeated. That is why
    // `#row` is used here and not `#find`, which would refuse.
    if (!row) return;
    if (row.user_id !== userId) throw new Refusal('只能删除自己的录音');
    // The row goes before the sound. Should discarding fail, no listed recording is left pointing
    // at a file that may be gone.
    this.db.prepare('DELETE FROM pronunciation WHERE id = ?').run(id);
    if (row.attachment_id) await this.uploads.discard(userId, row.attachment_id);
  }

  toggleLike(userId: number, id: number): LikeAnswer {
    const row = this.#find(id);
    // Holds for the owner, too: their own recording appears in their list without approval, but
    // cannot be liked until it is approved.
    if (row.audit_status !== 'approved') throw new Refusal(GONE);
    return inTransaction(this.db, () => {
      const { set, count } = toggleMark(this.db, 'pronunciation_like', id, userId);
      // Taking a like back calls nobody. Owner and liker may be the same person, so a listener to
      // whom that matters has to compare them.
      if (set) for (const listener of this.#likeListeners) listener({ id, owner: row.user_id, liker: userId });
      return { liked: set, like_count: count };
    });
  }

  /** Hears a like in its transaction, also one that was taken back and is given again. */
  onLiked(listener: (like: Like) => void): void {
    this.#likeListeners.push(listener);
  }

  #find(id: number): RecordingRow {
    const row = this.#row(id);
    if (!row) throw new Refusal(GONE);
    return row;
  }

  #row(id: number): RecordingRow | undefined {
    return this.db
      .prepare<[number], RecordingRow>(
        'SELECT user_id, attachment_id, audit_status FROM audited_pronunciation WHERE id = ?',
      )
      .get(id);
  }
}
