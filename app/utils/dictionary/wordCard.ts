/*
 * Builds the record behind a word card from the raw detail of an entry, putting empty values where
 * fields are absent or of the wrong type. The part of speech to show is chosen first, and its
 * reading, level and class then win over those of the entry. Senses are read before the examples,
 * which are matched against them. The stored token is read in the same call, to mark for whom the
 * card was loaded.
 */
import { type CompiledPhrase, type CompiledRelation, type CompiledSense, UNREVIEWED } from '../../../contract/content';
import type { EntryDetailRecord, EntryPart } from '../../../contract/dictionary';
import { platform } from '../../../platform/current';
import { storedWordAudioUrl } from '../audio/wordAudioUrl';
import { readToken } from '../login/storedLogin';
import { tokenCacheScope } from '../login/tokenCacheScope';
import { type FieldsOf, type NameIn, parsed, recordOf, recordsOf, wordIn } from '../records/fields';
import { positiveId } from '../records/positiveId';
import { simplifyLearningPos } from './learningPosLabel';
import { type MemoryTip, readMemoryTip, type TipFields } from './memoryTip';
import { readExamples, readStoredAudio, type WordExample } from './wordExample';

export interface WordSense {
  id: string;
  /**
   * The server's own number, else the place among the reviewed senses, as text.
   */
  sense_no: string;
  zh_gloss: string;
  jp_gloss: string;
  tagList: string[];
}

export interface RelatedWord {
  /** 0 when the dictionary doesn't hold it. */
  relatedEntryId: number;
  headword: string;
  gloss: string;
  relationType: string;
}

export interface PosOption {
  id: number;
  pos: string;
  label: string;
}

/** All that a word card shows of an entry, seen from one of its parts of speech. */
export interface WordCardRecord {
  /** 0 for a proposal of the AI. */
  entryId: number;
  word: string;
  kana: string;
  romaji: string;
  /**
   * Taken from the entry alone, never from the part. "0" is an accent of its own; only empty text
   * means that none is known.
   */
  pitch: string;
  collected: boolean;
  /** Such as "N3". */
  levelLabel: string;
  pos: string;
  learningPos: string;
  audioUrl: string;
  senses: WordSense[];
  examples: WordExample[];
  phrases: { jp: string; zh: string }[];
  /** As the server gives them: the table of inflections reads them. */
  conjugations: unknown[];
  memoryTip: MemoryTip | null;
  related: RelatedWord[];
  posOptions: PosOption[];
  /**
   * 0 when neither the shown part nor the answer gives a usable id.
   */
  activePosId: number;
  /** For whom it was loaded. */
  sourceIdentity: string;
  /** What the wordbook says of the word; `buildWorkbookSourceRecords` reads it. */
  sourceDetail: { entry: { id: unknown }; source_content: unknown };
}

export type DetailFields = FieldsOf<EntryDetailRecord> & TipFields;

/** A list, its JSON text, or words between commas. */
function readTags(value: unknown): string[] {
  const text = typeof value === 'string' ? value.trim() : '';
  // Text that starts like a JSON list but doesn't parse to one falls through to the split below.
  const list = text.startsWith('[') ? parsed(text) : value;
  // "日常、口语" gives two tags. A value that is neither list nor text is wrapped as a single tag, and
  // null then vanishes as empty text in the next step.
  const tags: unknown[] = Array.isArray(list) ? list : text ? text.split(/[，,、|]/) : [list];
  return tags.map((tag) => String(tag ?? '').trim()).filter(Boolean);
}

/**
 * The order of the steps matters. Unreviewed senses go before numbering, so they leave no gap;
 * senses without gloss and tags go after it, so they do: if the first of three is blank, the
 * others are "2" and "3".
 */
const readSenses = (senses: unknown): WordSense[] =>
  recordsOf<CompiledSense>(senses)
    .map((sense) => ({ sense, tagList: readTags(sense.tags) }))
    .filter(({ tagList }) => !tagList.includes(UNREVIEWED))
    .map(({ sense, tagList }, at) => ({
      id: wordIn(sense, 'id'),
      sense_no: wordIn(sense, 'sense_no') || String(at + 1),
      zh_gloss: wordIn(sense, 'zh_gloss'),
      jp_gloss: wordIn(sense, 'jp_gloss'),
      tagList,
    }))
    .filter(({ zh_gloss, jp_gloss, tagList }) => zh_gloss || jp_gloss || tagList.length > 0);

/**
 * A relation without a headword is dropped, while one without an entry id stays with 0.
 */
const readRelated = (related: unknown): RelatedWord[] =>
  recordsOf<CompiledRelation>(related)
    .map((word) => ({
      relatedEntryId: positiveId(word.related_entry_id),
      headword: wordIn(word, 'related_headword'),
      gloss: wordIn(word, 'related_gloss'),
      relationType: wordIn(word, 'relation_type'),
    }))
    .filter(({ headword }) => headword);

const readPosOptions = (parts: FieldsOf<EntryPart>[]): PosOption[] =>
  parts
    .map((part) => {
      const pos = wordIn(part, 'pos');
      // The server's label comes first, then the shortened textbook class, then the shortened pos:
      // 形容动词｜二类形容词 becomes 二类形容词.
      const label = wordIn(part, 'display_label') || simplifyLearningPos(wordIn(part, 'learning_pos'));
      return { id: positiveId(part.id), pos, label: label || simplifyLearningPos(pos) };
    })
    .filter(({ pos }) => pos);

/** Reads the detail of an entry. Whatever is missing in it is empty in the card. */
export function buildFromDetail(detail: unknown, entryId: number, storage = platform.storage): WordCardRecord {
  const data: DetailFields = recordOf(detail);
  const entry = recordOf<EntryDetailRecord['entry']>(data.entry);
  const parts = recordsOf<EntryPart>(data.pos_list);
  // The ids are compared strictly, without conversion. If none matches, the first part is shown;
  // with no parts an empty record lets the entry's own fields through.
  const shown = parts.find(({ id }) => id === data.active_pos_id) ?? parts[0] ?? {};
  const fromEither = (name: NameIn<EntryPart>): string => wordIn(shown, name) || wordIn(entry, name);

  // readExamples needs this finished list: it decides which examples stay and which sense number
  // they carry.
  const senses = readSenses(data.senses);
  // A part with level 4 gives N4 even if the entry says 5; 0 in both leaves the label empty.
  const level = positiveId(shown.jlpt_level) || positiveId(entry.jlpt_level);
  return {
    entryId,
    word: wordIn(entry, 'headword'),
    kana: fromEither('kana'),
    romaji: fromEither('romaji'),
    pitch: wordIn(entry, 'pitch'),
    collected: Boolean(data.is_favorited),
    levelLabel: level ? `N${level}` : '',
    pos: fromEither('pos'),
    learningPos: fromEither('learning_pos'),
    audioUrl: storedWordAudioUrl(readStoredAudio(entry)),
    senses,
    examples: readExamples(data.examples, senses),
    phrases: recordsOf<CompiledPhrase>(data.phrases)
      .map((phrase) => ({ jp: wordIn(phrase, 'phrase_jp'), zh: wordIn(phrase, 'phrase_zh') }))
      .filter(({ jp, zh }) => jp || zh),
    conjugations: recordsOf(data.forms),
    memoryTip: readMemoryTip(data),
    related: readRelated(data.related),
    posOptions: readPosOptions(parts),
    activePosId: positiveId(shown.id) || positiveId(data.active_pos_id),
    sourceIdentity: tokenCacheScope(readToken(storage)),
    sourceDetail: { entry: { id: entry.id }, source_content: data.source_content },
  };
}
