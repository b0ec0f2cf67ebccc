/** The records of `content/compiled/listening.json`: what learners listen to and speak after. */

export const listenLevelLabels = { easy: '初级', normal: '中级', hard: '高级' } as const;

export type ListenLevel = keyof typeof listenLevelLabels;

export const isListenLevel = (value: unknown): value is ListenLevel =>
  typeof value === 'string' && Object.hasOwn(listenLevelLabels, value);

export type PosType = 'noun' | 'verb' | 'particle' | 'conjunction' | 'adjective' | 'adverb' | 'other';

/** A word with all that inflects it, or a punctuation mark. */
export interface ListenWord {
  text: string;
  /** Only for a word with kanji. */
  furi: string;
  roma: string;
  type: PosType;
  /** 0 for marks and names. */
  entry_id: number;
}

export interface ListenLine {
  id: number;
  /** "staff", "guest" or a name; empty outside of dialogues. */
  role: string;
  jp: string;
  cn: string;
  kana: string;
  romaji: string;
  /** Together they spell `jp`. */
  words: ListenWord[];
  start_ms: number;
  end_ms: number;
  /** What a synthesiser is given to say it rightly. */
  spoken: string;
  /** Its own file in `content/listening/media`; mostly empty. */
  sound: string;
}

export interface ListenKeyWord {
  entry_id: number;
  /** The first line that it stands in. */
  line_id: number;
  text: string;
  furi: string;
  roma: string;
  pos: string;
  cn: string;
}

/** Among things of one kind, a higher id is newer. */
interface Listed {
  id: number;
  /** In Chinese. */
  about: string;
  level: ListenLevel;
  cover: string;
}

export interface ListenMaterial extends Listed {
  title: string;
  /** The file of the whole in `content/listening/media`; empty where there is none. */
  sound: string;
  duration_ms: number;
  lines: ListenLine[];
  vocab: ListenKeyWord[];
}

/** Its `id` is that of its media, which dialogues and videos number together. */
export interface ListenDialogue extends ListenMaterial {
  topic_id: number;
  scene_id: number;
}

/** Its `sound` is the film, with picture and sound in one file. */
export interface ListenVideo extends ListenMaterial {
  /** In Chinese. */
  topic: string;
}

export interface ListenScene extends Listed {
  group_id: number;
  name: string;
  title: string;
  about_jp: string;
}

export interface ListenGroup extends Listed {
  name: string;
}

export interface CompiledListening {
  groups: ListenGroup[];
  scenes: ListenScene[];
  dialogues: ListenDialogue[];
  articles: ListenMaterial[];
  videos: ListenVideo[];
}

/** How a learner wants to shadow, as it is stored on the phone and on the server. */
export interface FollowSetting {
  speed: number;
  play_count: number;
  /** Seconds of silence after each play. */
  interval: number;
  show_jp: boolean;
  show_cn: boolean;
  show_furigana: boolean;
  show_romaji: boolean;
  show_pos_colors: boolean;
  font_size: FollowFontSize;
  auto_next: boolean;
  /** These five have no control and no effect: they are carried along. */
  countdown: number;
  speech_engine: string;
  dialect_recog: boolean;
  pron_score: boolean;
  denoise: boolean;
}

export const listenSpeedSteps = [0.75, 1, 1.25, 1.5, 2] as const;
export const followFontSizeValues = ['small', 'standard', 'large', 'extra_large'] as const;
export type FollowFontSize = (typeof followFontSizeValues)[number];
export const speechEngineOptions = ['标准引擎', '增强引擎', '离线引擎'] as const;
export const MAX_PLAY_COUNT = 9;
export const MAX_INTERVAL_S = 30;
