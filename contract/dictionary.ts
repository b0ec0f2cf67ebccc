import type {
  CompiledExample,
  CompiledMemoryTip,
  CompiledPart,
  CompiledPhrase,
  CompiledRelation,
  CompiledSense,
  FuriganaSegment,
  SourceRecord,
} from './content';
import type { InflectedForm } from './japanese/inflection';

/** `jp` looks among Japanese words, `zh` among their Chinese meanings. */
export type QueryType = 'jp' | 'zh';

/** One entry that a look-up found. */
export interface DictionaryHitRecord {
  id: number;
  /** The part of speech whose sense or form matched. */
  matched_entry_pos_id: number;
  headword: string;
  kana: string;
  romaji: string;
  pos: string;
  primary_gloss: string;
  /** 5 to 1, 0 outside the levels. */
  jlpt_level: number;
  /** Empty: words are spoken by `/speech/word`. */
  audio_url: string;
  audio_version: number;
}

export interface LookupAnswer {
  list: DictionaryHitRecord[];
  /** Of all pages. */
  total: number;
  /** The same on every page; the exact match is the first row of the first page. */
  has_exact_match: boolean;
  /**
   * The text is rather a Chinese word than a Japanese one: its Japanese translations come before the words that are written so. Told only by who was asked for
   * Japanese words.
   */
  chinese_first: boolean;
}

/** A word that is no entry yet, complete enough for a card. */
export interface ProposedWord {
  entry: {
    headword: string;
    kana: string;
    romaji: string;
    pos: string;
    jlpt_level: number;
    pitch: string;
  };
  pos_items: ProposedPart[];
  memory_tip: CompiledMemoryTip;
}

export interface ProposedPart {
  pos: string;
  jlpt_level: number;
  pitch: string;
  senses: Omit<CompiledSense, 'id'>[];
  examples: { sense_no: number; jp_text: string; zh_text: string; jp_furigana: string; furigana: FuriganaSegment[] }[];
  forms: InflectedForm[];
  phrases: CompiledPhrase[];
  related: CompiledRelation[];
}

/** An entry, or with `temporary` a proposal; `id` is 0 then. */
export type SuggestedWord = DictionaryHitRecord & { temporary?: true; proposed?: ProposedWord };

export interface SuggestionAnswer {
  list: SuggestedWord[];
}

export interface SearchHistoryRow {
  id: number;
  /** 0 for a text that had no entry; `query` is that text. */
  entry_id: number;
  entry_pos_id: number;
  entry_headword: string;
  query: string;
  entry_kana: string;
  entry_romaji: string;
  entry_gloss: string;
  entry_pos: string;
  query_type: QueryType;
  /** Unix seconds. */
  createtime: number;
}

export interface HotSearchRow {
  entry_id: number;
  entry_pos_id: number;
  /** `query` says the same. */
  keyword: string;
  query: string;
  query_type: QueryType;
}

export interface HotSearchAnswer {
  list: HotSearchRow[];
}

export type EntryPart = Omit<CompiledPart, 'senses' | 'examples' | 'phrases' | 'inflection'>;

interface EntryExample extends CompiledExample {
  audio_url: string;
}

/** An entry seen from one of its parts of speech. */
export interface EntryDetailRecord {
  /** With the reading, level and accent of that part. */
  entry: EntryPart & { headword: string; audio_url: string; audio_version: number };
  pos_list: EntryPart[];
  active_pos_id: number;
  senses: CompiledSense[];
  examples: EntryExample[];
  phrases: CompiledPhrase[];
  forms: InflectedForm[];
  memory_tip: CompiledMemoryTip;
  related: CompiledRelation[];
  is_favorited: boolean;
  /** Only when asked for with the `workbook_id` of a book that has some. */
  source_content?: SourceContent;
}

/** What the wordbook itself says about the word. */
export interface SourceContent {
  status: 'available';
  workbook_id: number;
  records: SourceRecord[];
}

export interface ContentRevision {
  /** Changes only when the content does. */
  content_revision: string;
}

export interface KanaChart {
  rows: { cells: ({ kana: string; romaji: string } | null)[] }[];
}
