import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { WorkbookCategory } from '../../contract/vocabulary/workbook';
import type { House } from '../house';
import { projectFolder } from '../settings';
import { entryNamed } from './sampleVoices';

/** A public book of the editors' account. Its words are named like `猫【ねこ】`. */
interface EditorsBook {
  /** Id of a person of `content/people.json`. */
  by: number;
  title: string;
  description: string;
  category: WorkbookCategory;
  words: string[];
}

export const readEditorsBooks = (): EditorsBook[] =>
  JSON.parse(readFileSync(join(projectFolder, 'content/editors-books.json'), 'utf8')) as EditorsBook[];

/** Makes each of them once an install, as a learner would. The people must be settled, and the dictionary read. */
export function settleEditorsBooks({ db, dictionary, ownBooks }: House, books: EditorsBook[]): void {
  const accountOf = db.prepare<[number], number>('SELECT user_id FROM sample_learner WHERE person_id = ?').pluck();
  const made = db.prepare('SELECT 1 FROM workbook WHERE user_id = ? AND title = ?');
  for (const { by, title, description, category, words } of books) {
    const userId = accountOf.get(by)!;
    if (made.get(userId, title)) continue;
    ownBooks.create(userId, {
      title,
      description,
      category_primary: category,
      cover_image: '',
      is_public: 1,
      allow_collect: 1,
      source_workbook_ids: [],
      entry_ids: words.flatMap((name) => entryNamed(dictionary, name)?.id ?? []),
    });
  }
}
