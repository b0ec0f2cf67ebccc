/*
 * Keeps learners' words in folders, using one table for the folders and one for the words in them.
 * The star and the folder picker both end in #setFolders, which compares the wanted folders with
 * the present ones and touches only the difference. The column used_at links the parts: putting a
 * word in stamps it, the star follows it, and lists of folders are sorted by it. A folder id that
 * comes from a caller passes #own before that folder is read or filled.
 */
import type { FavoriteFolder, FavoriteToggleAnswer, FavoriteWord } from '../../contract/favorite';
import { seconds, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import type { Dictionary } from '../dictionary/dictionary';
import type { Slice } from '../http/paging';
import { Refusal } from '../http/refusal';

/**
 * Made by the star when the learner has no used folder yet. Not being 'custom', it does not count
 * towards MOST_FOLDERS.
 */
const FIRST_FOLDER = { name: '我的收藏', color: '#16a34a', type: 'builtin' } as const;
/**
 * Found again by its type, so the name and colour matter only when it is created.
 */
const SPEED_FOLDER = { name: '极速模式', color: '#f59e0b', type: 'speed' } as const;

/** Of one learner's own making. All are read at each look at them. */
const MOST_FOLDERS = 200;

/** Of a folder into which the learner has never put a word. */
const NEVER_USED = 0;

/** Words in folders. The star puts a word into the folder that was used last, or takes it out of all of them. */
export class Favorites {
  readonly #foldersOfWord;

  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly dictionary: Dictionary,
  ) {
    // The join with the folder restricts the result to this learner, as favorite_word itself is
    // asked only for folder and entry.
    this.#foldersOfWord = db
      .prepare<[number, number], number>(
        `SELECT f.id FROM favorite_word w JOIN favorite_folder f ON f.id = w.folder_id
         WHERE w.entry_id = ? AND f.user_id = ? ORDER BY f.id`,
      )
      .pluck();
  }

  foldersOf(userId: number, entryId: number): number[] {
    // The statement wants the entry first, the reverse of this method's parameters. Both are
    // numbers, so the compiler would not notice a swap.
    return this.#foldersOfWord.all(entryId, userId);
  }

  toggle(userId: number, entryId: number): FavoriteToggleAnswer {
    // An unknown word is refused only in #setFolders, when the first folder may already have been
    // created. The transaction around both steps keeps that folder from staying behind.
    return inTransaction(this.db, () => {
      if (this.foldersOf(userId, entryId).length > 0) {
        this.#setFolders(userId, entryId, []);
        return { is_favorited: false, folder: null };
      }
      const folder = this.#lastUsed(userId) ?? this.create(userId, FIRST_FOLDER);
      this.#setFolders(userId, entryId, [folder.id]);
      return { is_favorited: true, folder: { id: folder.id, name: folder.name } };
    });
  }

  /**
   * Undefined if the learner has no folder, or none but those at NEVER_USED, such as a speed
   * folder filled by study alone.
   */
  #lastUsed(userId: number): { id: number; name: string } | undefined {
    // Times are whole seconds, so two folders used within the same second are told apart by id,
    // the newer one winning.
    return this.db
      .prepare<[number], { id: number; name: string }>(
        `SELECT id, name FROM favorite_folder WHERE user_id = ? AND used_at <> ${NEVER_USED}
         ORDER BY used_at DESC, id DESC LIMIT 1`,
      )
      .get(userId);
  }

  /** Puts the word into exactly these folders. */
  setFolders(userId: number, entryId: number, folderIds: number[]): void {
    inTransaction(this.db, () => this.#setFolders(userId, entryId, folderIds));
  }

  /**
   * Expects an open transaction: words leave folders before they enter others, and #own may still
   * refuse halfway through.
   */
  #setFolders(userId: number, entryId: number, folderIds: number[]): void {
    // Taking a word out of everything skips this check, so a word the dictionary no longer has can
    // still be removed.
    if (folderIds.length > 0 && !this.dictionary.hitOf(entryId)) throw new Refusal('entry_not_found');
    const before = this.foldersOf(userId, entryId);
    const leave = this.db.prepare('DELETE FROM favorite_word WHERE folder_id = ? AND entry_id = ?');
    // With the word in folders 1 and 2 and [2, 3] wanted, it leaves 1, stays in 2 and enters 3.
    // Folders in before belong to the learner by the query, so leaving needs no check.
    for (const folder of before) if (!folderIds.includes(folder)) leave.run(folder, entryId);
    const enter = this.db.prepare('INSERT INTO favorite_word (folder_id, entry_id) VALUES (?, ?)');
    // The set drops repeated ids. As before is not updated inside the loop, [3, 3] would otherwise
    // insert the same row twice.
    for (const folder of new Set(folderIds)) {
      // A folder that already holds the word is not stamped either, so saving an unchanged choice
      // does not redirect the star.
      if (before.includes(folder)) continue;
      this.#own(userId, folder);
      enter.run(folder, entryId);
      this.db.prepare('UPDATE favorite_folder SET used_at = ? WHERE id = ?').run(seconds(this.clock), folder);
    }
  }

  /** Words that were unknown in speed study have a folder of their own. Filling it is no use of it that the star would follow. */
  keepFromSpeedStudy(userId: number, entryIds: readonly number[]): void {
    // Without this an empty round would still create the speed folder.
    if (entryIds.length === 0) return;
    // The folder stays at NEVER_USED until the learner puts a word into it through setFolders;
    // from then on the star may pick it.
    const folder = this.folders(userId, SPEED_FOLDER.type)[0] ?? this.create(userId, SPEED_FOLDER, NEVER_USED);
    const enter = this.db.prepare('INSERT OR IGNORE INTO favorite_word (folder_id, entry_id) VALUES (?, ?)');
    for (const entryId of entryIds) enter.run(folder.id, entryId);
  }

  create(
    userId: number,
    { name, color, type }: Pick<FavoriteFolder, 'name' | 'color' | 'type'>,
    usedAt = seconds(this.clock),
  ): FavoriteFolder {
    // Only custom folders are matched and counted; for the other types the list is empty and both
    // checks below pass.
    const own = type === 'custom' ? this.folders(userId, type) : [];
    // A phone that got no answer asks again.
    const same = own.find((folder) => folder.name === name && folder.color === color && folder.word_count === 0);
    // Comes before the limit, so repeating the request for the two hundredth folder gives that
    // folder and not a refusal.
    if (same) return same;
    if (own.length >= MOST_FOLDERS) throw new Refusal(`最多新建 ${MOST_FOLDERS} 个收藏夹`);
    const { lastInsertRowid } = this.db
      .prepare('INSERT INTO favorite_folder (user_id, name, color, type, used_at) VALUES (?, ?, ?, ?, ?)')
      .run(userId, name, color, type, usedAt);
    // The driver types the row id as number or bigint, hence the conversion.
    return { id: Number(lastInsertRowid), name, color, type, word_count: 0 };
  }

  folders(userId: number, only?: FavoriteFolder['type']): FavoriteFolder[] {
    // A null type makes COALESCE compare the column with itself, which lets every type through.
    // Folders never used have the time 0 and come last.
    return this.db
      .prepare<unknown[], FavoriteFolder>(
        `SELECT id, name, color, type, (SELECT COUNT(*) FROM favorite_word w WHERE w.folder_id = f.id) AS word_count
         FROM favorite_folder f WHERE user_id = ? AND type = COALESCE(?, type) ORDER BY used_at DESC, id DESC`,
      )
      .all(userId, only ?? null);
  }

  /** The words of a folder, the latest first. */
  words(userId: number, folderId: number): FavoriteWord[] {
    this.#own(userId, folderId);
    return this.#shown(
      this.db
        .prepare<[number], number>('SELECT entry_id FROM favorite_word WHERE folder_id = ? ORDER BY id DESC')
        .pluck()
        .all(folderId),
    );
  }

  /** The words of all folders, each once. */
  all(userId: number, { limit, offset }: Slice): { list: FavoriteWord[]; total: number } {
    const words = `FROM favorite_word w JOIN favorite_folder f ON f.id = w.folder_id WHERE f.user_id = ?`;
    // A word in several folders takes the place of its newest row: rows 1 for A, 2 for B and 3 for
    // A list A before B.
    const ids = this.db
      .prepare<unknown[], number>(`SELECT entry_id ${words} GROUP BY entry_id ORDER BY MAX(w.id) DESC LIMIT ? OFFSET ?`)
      .pluck()
      .all(userId, limit, offset);
    // COUNT yields a row even if nothing matches, so the result is 0 and not undefined.
    const total = this.db.prepare<[number], number>(`SELECT COUNT(DISTINCT entry_id) ${words}`).pluck().get(userId)!;
    return { list: this.#shown(ids), total };
  }

  removeFrom(userId: number, folderId: number, entryIds: number[]): void {
    this.#own(userId, folderId);
    const remove = this.db.prepare('DELETE FROM favorite_word WHERE folder_id = ? AND entry_id = ?');
    // Entries that are not in the folder delete nothing and raise no error.
    inTransaction(this.db, () => entryIds.forEach((entry) => remove.run(folderId, entry)));
  }

  #own(userId: number, folderId: number): void {
    const owner = this.db.prepare('SELECT user_id FROM favorite_folder WHERE id = ?').pluck().get(folderId);
    // A folder that does not exist gives undefined, which differs from every user id, so missing
    // and foreign folders get the same answer.
    if (owner !== userId) throw new Refusal('收藏夹不存在，请刷新后重试');
  }

  #shown(entryIds: number[]): FavoriteWord[] {
    // Both id and entry_id are the dictionary's id, not that of the row in favorite_word.
    return this.dictionary.hitsOf(entryIds).map(({ id, headword, kana, romaji, pos, primary_gloss: gloss }) => ({
      id,
      entry_id: id,
      headword,
      kana,
      romaji,
      pos,
      gloss,
    }));
  }
}
