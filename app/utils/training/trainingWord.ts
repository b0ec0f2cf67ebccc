import type { EntryPart, SearchHistoryRow } from '../../../contract/dictionary';
import type { FavoriteWord } from '../../../contract/favorite';
import type { WorkbookEntryRow, WordState } from '../../../contract/vocabulary/workbook';
import { type FieldsOf, recordOf, recordsOf, trimmedText, wordIn } from '../records/fields';
import { positiveId } from '../records/positiveId';

/** A word as the training pages use it, from whichever list it comes. */
export interface TrainingWord {
  /** Both are the id of the dictionary's entry; 0 for a word that has none. */
  id: number;
  entry_id: number;
  jp: string;
  kana: string;
  cn: string;
  pos: string;
  /** Such as "N5". */
  levelLabel: string;
  audioUrl: string;
  audioVersion: number;
}

/** With all that a card shows. */
export interface CardWord extends TrainingWord {
  romaji: string;
  example: string;
  exampleCn: string;
  /** How well the learner knows it, from 0 to 5. */
  fam: number;
}

/** A row of any list, or a word that a page has handed over, with the names that older servers have for some fields. */
export type WordFields = FieldsOf<
  WorkbookEntryRow | FavoriteWord | SearchHistoryRow | CardWord,
  | 'word'
  | 'reading'
  | 'meaning'
  | 'definition'
  | 'translation'
  | 'part_of_speech'
  | 'pos_list'
  | 'level'
  | 'audio_url'
  | 'audio_attachment'
  | 'audio_version'
  | 'example_jp'
  | 'example_translation'
  | 'entry_status'
>;

export function toTrainingWord(row: WordFields): TrainingWord {
  // The `id` of a row of the history or the error book is that of the row.
  const id = positiveId(row.entry_id === undefined ? row.id : row.entry_id);
  const kana = wordIn(row, 'kana', 'entry_kana', 'reading');
  const level = row.jlpt_level ?? row.level;
  return {
    id,
    entry_id: id,
    jp: wordIn(row, 'headword', 'entry_headword', 'jp', 'word') || kana,
    kana,
    cn: wordIn(row, 'primary_gloss', 'gloss', 'entry_gloss', 'cn', 'meaning', 'definition', 'translation'),
    pos:
      wordIn(row, 'pos', 'entry_pos', 'part_of_speech') || wordIn(recordsOf<EntryPart>(row.pos_list)[0] ?? {}, 'pos'),
    levelLabel: Number(level) > 0 ? `N${level}` : trimmedText(level),
    audioUrl: wordIn(row, 'audio_url', 'audioUrl', 'audio_attachment'),
    audioVersion: Number(row.audio_version ?? row.audioVersion) || 0,
  };
}

export const toCardWord = (row: WordFields): CardWord => ({
  ...toTrainingWord(row),
  romaji: wordIn(row, 'romaji'),
  example: wordIn(row, 'example', 'example_jp'),
  exampleCn: wordIn(row, 'example_cn', 'exampleCn', 'example_translation'),
  fam: Number(recordOf<WordState>(row.user_entry_state).familiarity) || 0,
});

/** What the page of a full list is told by the one that opens it. */
export interface HandedWords {
  words: TrainingWord[];
  rangeLabel: string;
}

export interface HandedTicks {
  selectedKeys: string[];
}

/** By which pages tell each other what is chosen. */
export const wordKey = ({ id, jp, kana }: TrainingWord): string => (id ? String(id) : `${jp}|${kana}`);

/** The first word of each entry; those without an entry all stay. */
function dedupeWords(words: readonly TrainingWord[]): TrainingWord[] {
  const seen = new Set<number>();
  return words.filter(({ id }) => id === 0 || (!seen.has(id) && seen.add(id)));
}

/** Leaves out what the dictionary has withdrawn. */
export const normalizeTrainingRows = (rows: unknown): TrainingWord[] =>
  dedupeWords(
    recordsOf(rows)
      .filter((row: WordFields) => ['', 'normal'].includes(trimmedText(row.entry_status)))
      .map(toTrainingWord),
  );
