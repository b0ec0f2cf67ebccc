import type { PaperItem } from '../../../contract/exam/paper';
import type { Db } from '../../database/database';

const LETTERS = 'ABCD';

const textsOf = ({ options }: PaperItem): string[] => options.map(({ text }) => text);

/**
 * The letter that an option has now, by the one that it had: empty when it is offered no longer. Options whose wording was mended are taken
 * for the new ones in their order, as long as there are as many of them.
 */
function letterNow(letter: string, before: readonly string[], now: readonly string[]): string {
  const chosen = before[LETTERS.indexOf(letter)];
  if (!letter || chosen === undefined) return letter;
  const gone = before.filter((text) => !now.includes(text));
  const added = now.filter((text) => !before.includes(text));
  const mended = gone.length === added.length ? added[gone.indexOf(chosen)] : undefined;
  const place = now.indexOf(mended ?? chosen);
  return place < 0 ? '' : LETTERS[place]!;
}

/** Answers are letters, and a correction may put the options of an item in another order: each list of them has an id for good. */
export class OptionLists {
  readonly #ids = new WeakMap<PaperItem, number | null>();
  readonly #note;
  readonly #idOf;
  readonly #optionsOf;

  constructor(db: Db) {
    this.#note = db.prepare('INSERT OR IGNORE INTO exam_option_list (item_id, options) VALUES (?, ?)');
    this.#idOf = db
      .prepare<[number, string], number>('SELECT id FROM exam_option_list WHERE item_id = ? AND options = ?')
      .pluck();
    this.#optionsOf = db
      .prepare<[number, number], string>('SELECT options FROM exam_option_list WHERE id = ? AND item_id = ?')
      .pluck();
  }

  note(item: PaperItem): void {
    if (item.options.length > 0) this.#note.run(item.id, JSON.stringify(textsOf(item)));
  }

  /** Of an item that is offered now; `null` where there is nothing to choose. */
  idOf(item: PaperItem): number | null {
    let id = this.#ids.get(item);
    if (id === undefined) {
      id = this.#idOf.get(item.id, JSON.stringify(textsOf(item))) ?? null;
      this.#ids.set(item, id);
    }
    return id;
  }

  /** An answer that was given to the list `listId`, as it reads among the options that the item has now. */
  answerNow(item: PaperItem, answer: string, listId: number | null): string {
    const before = listId === null || listId === this.idOf(item) ? undefined : this.#optionsOf.get(listId, item.id);
    return before ? letterNow(answer.trim(), JSON.parse(before) as string[], textsOf(item)) : answer;
  }
}
