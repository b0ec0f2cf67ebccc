import type { CompiledWordbook, SourceRecord } from '../../contract/content';
import type { SourceContent } from '../../contract/dictionary';
import type { Db } from '../database/database';

/** What a word means in the scene of a book, and how it is said there. Only books of the catalogue have any, so it is open to all. */
export class BookMaterials {
  constructor(private readonly db: Db) {}

  replace(bookId: number, materials: CompiledWordbook['materials'] = {}): void {
    this.db.prepare('DELETE FROM workbook_material WHERE workbook_id = ?').run(bookId);
    const add = this.db.prepare('INSERT INTO workbook_material (workbook_id, entry_id, records) VALUES (?, ?, ?)');
    for (const [entryId, records] of Object.entries(materials))
      add.run(bookId, Number(entryId), JSON.stringify(records));
  }

  /** Nothing where the book says nothing of the word. */
  of(bookId: number, entryId: number): SourceContent | undefined {
    const records = this.db
      .prepare<[number, number], string>('SELECT records FROM workbook_material WHERE workbook_id = ? AND entry_id = ?')
      .pluck()
      .get(bookId, entryId);
    if (records === undefined) return undefined;
    return { status: 'available', workbook_id: bookId, records: JSON.parse(records) as SourceRecord[] };
  }
}
