import type { Inflection } from './japanese/inflection';

/** The records of `content/compiled/`: what the back end serves, in the shape the app receives. */

export interface FuriganaSegment {
  base: string;
  /** Reading, over kanji only. */
  ruby?: string;
  /** 1 on the word that the example is for. */
  key?: 1;
  /** What a tap on the word looks up. */
  lemma?: string;
}

export interface CompiledExample {
  id: number;
  sense_id: number;
  jp_text: string;
  zh_text: string;
  jp_furigana: string;
  /** Level of the hardest word in it, such as "N4"; empty when one lies outside the levels. */
  difficulty_label: string;
  furigana_segments: FuriganaSegment[];
}

export interface CompiledSense {
  id: number;
  sense_no: number;
  zh_gloss: string;
  jp_gloss: string;
  tags: string[];
}

/** Tags a sense that an editor has yet to look at, and that nobody else should see. */
export const UNREVIEWED = '补充待审核';

export interface CompiledPhrase {
  phrase_jp: string;
  phrase_kana: string;
  phrase_zh: string;
}

/** One part of speech of an entry, with all that is shown for it. */
export interface CompiledPart {
  id: number;
  pos: string;
  display_label: string;
  learning_pos: string;
  /** 5 to 1, 0 outside the levels. */
  jlpt_level: number;
  kana: string;
  romaji: string;
  pitch: string;
  senses: CompiledSense[];
  examples: CompiledExample[];
  phrases: CompiledPhrase[];
  /** How its forms are made; empty for a word that never changes. */
  inflection: Inflection | '';
}

export type RelationType = 'near' | 'antonym' | 'transitivity_pair' | 'topic' | 'derived';

export interface CompiledRelation {
  related_entry_id: number;
  related_headword: string;
  related_gloss: string;
  relation_type: RelationType;
}

export interface CompiledMemoryTip {
  components: { char: string; meaning: string }[];
  mnemonic: string;
  fun_memory: string;
  association: string;
  contrast: string;
  scenario: string;
}

export interface CompiledEntry {
  id: number;
  headword: string;
  /** Kana and romaji of the first part of speech. */
  kana: string;
  romaji: string;
  /** Common words come first among equal search results. */
  common: boolean;
  /** Other ways to write or say the word, with all their forms. They lead to the entry; no card shows them. */
  spellings?: string[];
  /** Chinese words by which people look for it, although no gloss has them. They lead to the entry; no card shows them. */
  sought_by?: string[];
  pos_list: CompiledPart[];
  memory_tip: CompiledMemoryTip;
  related: CompiledRelation[];
  /** Ids of words that would be right as often as this one, so that exercises never offer both. No card shows them. */
  apart_from?: number[];
}

/** One thing that a book says of a word. */
export interface SourceRecord {
  gloss: string;
  englishGloss: string;
  example: string;
  exampleTranslation: string;
}

export interface CompiledWordbook {
  /** Stable name, such as "n5" or "gaokao". */
  key: string;
  title: string;
  category: 'jlpt' | 'gaokao' | 'kaoyan' | 'gaopin' | 'scene';
  /** Name of the scene. */
  category_secondary: string;
  /** 5 to 1 for the books of the levels, else 0. */
  level: number;
  cover: string;
  intro: string;
  chapters: { title: string; entry_ids: number[] }[];
  /** What the book itself says of some of its words, by entry id. */
  materials?: Record<number, SourceRecord[]>;
}
