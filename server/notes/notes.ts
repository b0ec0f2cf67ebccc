/*
 * Keeps a learner's own notes and turns their rows into records. `columnsOf` checks a draft and
 * writes tags and pictures as JSON text, and `noteText` parses them again, here and for the
 * community. Pictures are checked against the learner's uploads before a note is stored, and given
 * up once it has changed or gone. Reads and deletes match the note's id together with its owner.
 */
import { MAX_POST_PICTURES, type NoteRecord, postLimits } from '../../contract/community';
import { seconds, type Clock } from '../clock';
import { previewOf, writtenText } from '../community/posts';
import type { Db } from '../database/database';
import { addOnce } from '../database/repeats';
import type { Slice } from '../http/paging';
import { Refusal } from '../http/refusal';
import type { Uploads } from '../uploads/uploads';

interface NoteDraft {
  title: string;
  content: string;
  tags: string[];
  /** An edit without them keeps the pictures. */
  media_urls?: string[];
  is_public: number;
}

export interface NoteRow {
  id: number;
  title: string;
  content: string;
  tags: string;
  images: string;
  createtime: number;
}

type OwnRow = NoteRow & Pick<NoteRecord, 'is_public' | 'community_note_id'>;

/** SQL for notes that have the tag `:tag`, or for all while it is empty. */
export const HAS_TAG = `(:tag = '' OR instr(tags, '"' || :tag || '"'))`;

/**
 * Picks the fields by name, so `user_id` and other columns of a `SELECT *` stay behind. The
 * preview isn't stored but made anew from the content on each read.
 */
export const noteText = ({ id, title, content, tags, images, createtime }: NoteRow) => ({
  id,
  title,
  content,
  createtime,
  content_preview: previewOf(content),
  tags: JSON.parse(tags) as string[],
  media_urls: JSON.parse(images) as string[],
});

/** With the note's place in the community: none while it is private or taken down. */
const OWN_NOTES = `SELECT *, COALESCE((SELECT c.id FROM community_note c WHERE c.id = note.id), 0) AS community_note_id FROM note`;

const recordOf = (row: OwnRow): NoteRecord => ({
  ...noteText(row),
  is_public: row.is_public,
  community_note_id: row.community_note_id,
});

/** A learner's own notes. Those of others don't exist here. */
export class Notes {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly uploads: Uploads,
  ) {}

  list(userId: number, tag: string, slice: Slice): { list: NoteRecord[]; total: number } {
    // Used for the page and the count alike, so `total` is the number of notes under the same tag.
    const found = `WHERE user_id = :userId AND ${HAS_TAG}`;
    const rows = this.db
      .prepare<object, OwnRow>(`${OWN_NOTES} ${found} ORDER BY createtime DESC, id DESC LIMIT :limit OFFSET :offset`)
      .all({ userId, tag, ...slice });
    const total = this.db.prepare<object, number>(`SELECT COUNT(*) FROM note ${found}`).pluck().get({ userId, tag })!;
    return { list: rows.map(recordOf), total };
  }

  detail(userId: number, id: number): NoteRecord {
    const row = this.db.prepare<unknown[], OwnRow>(`${OWN_NOTES} WHERE id = ? AND user_id = ?`).get(id, userId);
    // Another learner's note gets the same answer as a missing one.
    if (!row) throw new Refusal('笔记不存在或已删除');
    return recordOf(row);
  }

  create(userId: number, draft: NoteDraft): number {
    // The pictures are checked first, so a bad one is reported before a bad title or content.
    return this.add(userId, draft, this.#pictures(userId, draft.media_urls ?? []));
  }

  /** With pictures that have been checked, or that ship with the app. */
  add(userId: number, draft: NoteDraft, images: string[], createtime = seconds(this.clock)): number {
    return addOnce(this.db, 'note', { user_id: userId, createtime, ...columnsOf(draft, images) });
  }

  async update(userId: number, id: number, draft: NoteDraft): Promise<void> {
    // Also the check of ownership: `detail` throws for a note of someone else. The UPDATE below
    // goes by id alone and relies on this.
    const before = this.detail(userId, id).media_urls;
    // An empty array is truthy, so it removes the pictures, while leaving the field out keeps
    // them.
    const images = draft.media_urls ? this.#pictures(userId, draft.media_urls) : before;
    const columns = columnsOf(draft, images);
    // Gives pairs such as `title = :title`. The names are the keys of `columnsOf`, not input from
    // the request.
    const changes = Object.keys(columns).map((name) => `${name} = :${name}`);
    this.db.prepare(`UPDATE note SET ${changes.join()} WHERE id = :id`).run({ id, ...columns });
    // Comes last, so a draft that is refused costs no files. The list also holds pictures that the
    // note still shows; the tests expect those to stay on disk.
    await this.uploads.release(userId, before);
  }

  async remove(userId: number, id: number): Promise<void> {
    // RETURNING hands over the pictures of the deleted row in the same statement. Without a
    // matching row there is nothing to release, and the call ends quietly.
    const images = this.db
      .prepare<unknown[], string>('DELETE FROM note WHERE id = ? AND user_id = ? RETURNING images')
      .pluck()
      .get(id, userId);
    if (images) await this.uploads.release(userId, JSON.parse(images) as string[]);
  }

  #pictures(userId: number, urls: string[]): string[] {
    return this.uploads.ownPictures(userId, urls.join(','), MAX_POST_PICTURES);
  }
}

/**
 * Throws if the title or content is refused, so call it before changing anything. Repeated tags
 * are dropped, the first staying in place. The JSON text, such as `["单词","例句"]`, keeps the quotes
 * that `HAS_TAG` searches for, so a tag doesn't match as part of a longer one.
 */
const columnsOf = (draft: NoteDraft, images: string[]) => ({
  title: writtenText(draft.title, '标题', postLimits.title),
  content: writtenText(draft.content, '内容', postLimits.note),
  tags: JSON.stringify([...new Set(draft.tags)]),
  images: JSON.stringify(images),
  is_public: draft.is_public,
});
