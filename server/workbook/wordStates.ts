import type { CompiledEntry } from '../../contract/content';
import type { WordState, WorkbookEntryRow } from '../../contract/vocabulary/workbook';
import type { Db } from '../database/database';
import type { Dictionary } from '../dictionary/dictionary';
import { reviewedSenses } from '../dictionary/keys';

const unknown: WordState = { familiarity: 0, mark_type: '' };

/** How well a learner knows each word. */
export class WordStates {
  readonly #state;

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
    return entryIds.flatMap((id) => {
      const entry = this.dictionary.entry(id);
      return entry ? entryRow(entry, this.of(userId, id)) : [];
    });
  }
}

function entryRow({ id, headword, pos_list: parts }: CompiledEntry, state: WordState): WorkbookEntryRow {
  const part = parts[0]!;
  const { kana, romaji, pitch, pos, jlpt_level, examples } = part;
  const gloss = reviewedSenses(part)[0]?.zh_gloss ?? '';
  return {
    ...{ id, entry_id: id, headword, kana, romaji, pitch, pos, jlpt_level },
    primary_gloss: gloss,
    display_gloss: gloss,
    example: examples[0]?.jp_text ?? '',
    example_cn: examples[0]?.zh_text ?? '',
    user_entry_state: state,
  };
}
