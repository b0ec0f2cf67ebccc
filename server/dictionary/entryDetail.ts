/*
 * Builds the record for an entry's card around one active part of speech, which supplies the
 * senses, examples, phrases and forms, while the headword, memory tip and related words come from
 * the entry itself.
 */
import type { CompiledEntry, CompiledPart } from '../../contract/content';
import type { EntryDetailRecord, EntryPart } from '../../contract/dictionary';
import { formsOf } from '../../contract/japanese/inflection';

/** An entry as its card shows it, seen from one part of speech; an unknown one gives the first. */
export function entryDetail(entry: CompiledEntry, partId: number, isFavorited: boolean): EntryDetailRecord {
  const { headword, pos_list: parts, memory_tip, related } = entry;
  // The list must hold at least one part: the ! only satisfies the type checker, and an empty list
  // would throw at the destructuring below.
  const active = parts.find(({ id }) => id === partId) ?? parts[0]!;
  const { senses, examples, phrases } = active;
  return {
    entry: { ...partOf(active), id: entry.id, headword, audio_url: '', audio_version: 0 },
    pos_list: parts.map(partOf),
    active_pos_id: active.id,
    senses,
    examples: examples.map((example) => ({ ...example, audio_url: '' })),
    phrases,
    forms: formsOf(headword, active),
    memory_tip,
    related,
    is_favorited: isFavorited,
  };
}

/**
 * Named fields keep senses, examples and phrases out of pos_list. Where this is spread into the
 * entry, id must be set afterwards, or the part's id would stand for the entry's.
 */
const partOf = (part: CompiledPart): EntryPart => ({
  id: part.id,
  pos: part.pos,
  display_label: part.display_label,
  learning_pos: part.learning_pos,
  jlpt_level: part.jlpt_level,
  kana: part.kana,
  romaji: part.romaji,
  pitch: part.pitch,
});
