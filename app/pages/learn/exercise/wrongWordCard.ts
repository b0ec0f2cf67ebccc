/*
 * Reduces a dictionary answer of unchecked shape to the few texts that a word's card shows, and
 * supplies the empty card that stands before and after it. A wrong entry or a missing headword
 * throws, which `openWrongWordCard` turns into its error text.
 */
import type { EntryDetailRecord, EntryPart } from '../../../../contract/dictionary';
import { type FieldsOf, numberIn, recordOf, recordsOf, wordIn } from '../../../utils/records/fields';

/** What is shown of a word after a wrong answer. */
export interface WrongWordCard {
  entryId: number;
  word: string;
  kana: string;
  pos: string;
  levelLabel: string;
  senses: { zh: string; jp: string }[];
  example: { jp: string; zh: string };
}

export interface ShownWrongWordCard extends WrongWordCard {
  visible: boolean;
  loading: boolean;
  error: string;
}

export const emptyWrongWordCard = (entryId = 0): ShownWrongWordCard => ({
  visible: false,
  loading: false,
  error: '',
  entryId,
  word: '',
  kana: '',
  pos: '',
  levelLabel: '',
  senses: [],
  example: { jp: '', zh: '' },
});

export function buildWrongWordCard(raw: unknown, entryId: number): WrongWordCard {
  const detail = recordOf<EntryDetailRecord>(raw);
  const entry: FieldsOf<EntryDetailRecord['entry'], 'entry_id'> = recordOf(detail.entry);
  // An id that reads as 0 is taken for the requested one; only a different id fails.
  if ((numberIn(entry, 'id', 'entry_id') || entryId) !== entryId) throw new Error('wrong_card_entry_mismatch');
  const word = wordIn(entry, 'headword');
  if (!word) throw new Error('wrong_card_detail_incomplete');

  const parts = recordsOf<EntryPart>(detail.pos_list);
  // The active part of speech wins, then the first one listed. With no parts at all the empty
  // record lets the readings below fall back to the entry.
  const part = parts.find(({ id }) => Number(id) === Number(detail.active_pos_id)) ?? parts[0] ?? {};
  // A level of 3 becomes "N3"; without a positive level the label stays empty.
  const level = numberIn(part, 'jlpt_level') || numberIn(entry, 'jlpt_level');
  const examples = recordsOf<EntryDetailRecord['examples'][number]>(detail.examples).map((one) => ({
    jp: wordIn(one, 'jp_text'),
    zh: wordIn(one, 'zh_text'),
  }));
  // Rows with neither language are filtered out below, while a row with just one is kept.
  const senses = recordsOf<EntryDetailRecord['senses'][number]>(detail.senses).map((one) => ({
    zh: wordIn(one, 'zh_gloss'),
    jp: wordIn(one, 'jp_gloss'),
  }));
  return {
    entryId,
    word,
    kana: wordIn(part, 'kana') || wordIn(entry, 'kana'),
    pos: wordIn(part, 'pos') || wordIn(entry, 'pos'),
    levelLabel: level > 0 ? `N${level}` : '',
    senses: senses.filter(({ zh, jp }) => zh || jp),
    example: examples.find(({ zh, jp }) => zh || jp) ?? { jp: '', zh: '' },
  };
}
