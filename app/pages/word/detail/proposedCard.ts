/*
 * Turns a word proposed by the AI into the record of an ordinary entry, so that buildFromDetail
 * can make the card for both. Senses and examples are rewritten first, because they must meet
 * through equal sense ids. The numbers 0 for entry and part mark a card with no stored entry
 * behind it.
 */
import type { CompiledSense } from '../../../../contract/content';
import type { EntryDetailRecord, EntryPart, ProposedPart, ProposedWord } from '../../../../contract/dictionary';
import { type FieldsOf, recordOf, recordsOf, wordIn } from '../../../utils/records/fields';
import type { TipFields } from '../../../utils/dictionary/memoryTip';
import type { ProposedEntry } from '../../../utils/dictionary/lookup/aiPreviewCache';
import { buildFromDetail, type DetailFields, type WordCardRecord } from '../../../utils/dictionary/wordCard';

/** Ids of its own: a proposal has none, and its examples name their sense by number. */
const senseId = (senseNo: string | number): string => `draft-sense-${senseNo}`;

/**
 * A sense's own id wins, then its number, then its place counted from 1: the first sense without
 * either becomes draft-sense-1.
 */
const readSense = (sense: FieldsOf<CompiledSense>, at: number): FieldsOf<CompiledSense> => ({
  ...sense,
  id: wordIn(sense, 'id') || senseId(wordIn(sense, 'sense_no') || at + 1),
});

type ProposedExample = FieldsOf<ProposedPart['examples'][number], 'sense_id' | 'furigana_segments'>;

function readExample(example: ProposedExample): FieldsOf<EntryDetailRecord['examples'][number]> {
  // Without a number the result stays empty. Building an id anyway would tie the example to a
  // sense that doesn't exist.
  const senseNo = wordIn(example, 'sense_no');
  return {
    ...example,
    sense_id: wordIn(example, 'sense_id') || (senseNo && senseId(senseNo)),
    furigana_segments: Array.isArray(example.furigana) ? example.furigana : example.furigana_segments,
  };
}

/** The card of a word that the AI proposed. Only its first part of speech is shown. */
export function buildFromProposed(proposed: ProposedEntry): WordCardRecord {
  const entry: FieldsOf<ProposedWord['entry']> & TipFields = recordOf(proposed.entry);
  const item: FieldsOf<ProposedPart> & TipFields = recordsOf(proposed.pos_items)[0] ?? {};
  const part: FieldsOf<EntryPart> = { ...item, kana: entry.kana, romaji: entry.romaji };
  // The first tip that is not empty wins: the proposal's before the entry's before the part's,
  // each under three spellings.
  const tip = [proposed, entry, item].flatMap((one: TipFields) => [one.memory_tip, one.memoryTip, one.memory]);
  // The fixed values come after the spreads so that they override what the proposal brings. Pitch
  // uses ??, since 0 is a real pitch and must not give way to the part's. The id 0 in pos_list has
  // to equal active_pos_id.
  const detail: DetailFields = {
    entry: { ...entry, pitch: entry.pitch ?? item.pitch, audio_url: '' },
    pos_list: [{ ...part, id: 0, pos: wordIn(item, 'pos') || wordIn(entry, 'pos') }],
    active_pos_id: 0,
    senses: recordsOf(item.senses).map(readSense),
    examples: recordsOf(item.examples).map(readExample),
    forms: item.forms,
    phrases: item.phrases,
    related: item.related,
    memory_tip: tip.find(Boolean),
  };
  return buildFromDetail(detail, 0);
}
