import type { CompiledEntry } from '../../contract/content';
import type { WordState, WorkbookEntryRow } from '../../contract/vocabulary/workbook';
import type { Db } from '../database/database';
import type { Dictionary } from '../dictionary/dictionary';
import { reviewedSenses } from '../dictionary/keys';

const unknown: WordState = { familiarity: 0, mark_type: '' };

type ListedWord = Omit<WorkbookEntryRow, 'user_entry_state'>;

/** How well a learner knows each word. */
export class WordStates {
  readonly #state;
  /** A row shows little of its entry, and lists are long: each is made once for a revision of the dictionary. */
  #listed = { revision: '', words: new Map<number, ListedWord>() };

  constructor(
    private readonly db: Db,
    private readonly dictionary: Dictionary,
  ) {
    this.#state = db.prepare<[number, number], WordState>(
      'SELECT familiarity, mark_type FROM word_state WHERE user_id = ? AND entry_id = ?',
    );
  }

  of(userId: number, entryId: number): WordState {
    return this.#state.get(userId, entryId) ?? unknown;
  }

  set(userId: number, entryId: number, { familiarity, mark_type }: WordState): void {
    this.db
      .prepare('INSERT OR REPLACE INTO word_state (user_id, entry_id, familiarity, mark_type) VALUES (?, ?, ?, ?)')
      .run(userId, entryId, familiarity, mark_type);
  }

  /** As `set`, for a word that was known: that never makes it less familiar. */
  raise(userId: number, entryId: number, state: WordState): void {
    const familiarity = Math.max(state.familiarity, this.of(userId, entryId).familiarity);
    this.set(userId, entryId, { ...state, familiarity });
  }

  /** Words as lists show them, in the order given; those that the dictionary lacks are left out. */
  rows(userId: number, entryIds: readonly number[]): WorkbookEntryRow[] {
    const revision = this.dictionary.revision();
    if (revision !== this.#listed.revision) this.#listed = { revision, words: new Map() };
    return entryIds.flatMap((id) => {
      const word = this.#word(id);
      return word ? { ...word, user_entry_state: this.of(userId, id) } : [];
    });
  }

  #word(id: number): ListedWord | undefined {
    const { words } = this.#listed;
    const entry = !words.has(id) && this.dictionary.entry(id);
    if (entry) words.set(id, listedWord(entry));
    return words.get(id);
  }
}

function listedWord({ id, headword, pos_list: parts }: CompiledEntry): ListedWord {
  const part = parts[0]!;
  const { kana, romaji, pitch, pos, jlpt_level, examples } = part;
  const gloss = reviewedSenses(part)[0]?.zh_gloss ?? '';
  return {
    id,
    entry_id: id,
    headword,
    kana,
    romaji,
    pitch,
    pos,
    jlpt_level,
    primary_gloss: gloss,
    display_gloss: gloss,
    example: examples[0]?.jp_text ?? '',
    example_cn: examples[0]?.zh_text ?? '',
  };
}
