import type { SectionCode } from './sections';

/** The records of `content/compiled/papers/`. */

/** A text twice: `html` is empty where it would show nothing that `text` doesn't. */
export interface PaperText {
  text: string;
  html: string;
}

export interface PaperSentence {
  jp_text: string;
  zh_text: string;
}

export interface PaperPicture {
  id: number;
  name: string;
  /** The PNG beside the compiled paper, with its digest and measures. */
  file: string;
  sha256: string;
  bytes: number;
  width: number;
  height: number;
  /** Of the drawing that it was rendered from. */
  source_sha256: string;
}

export type Speaker = 'narrator' | 'woman' | 'man';

export interface ScriptLine extends PaperSentence {
  speaker: Speaker;
  line_type: 'instruction' | 'dialogue' | 'question' | 'choice';
  /** The line with the readings that its writer stated, as `{今日|きょう}`. */
  marked: string;
}

/** The sound of a script. The questions of its set are its unit and, where they are several, its group. */
export interface Recording {
  id: number;
  file: string;
  sha256: string;
  duration_ms: number;
  /** Where each line of the script is first heard. */
  timeline: { start_ms: number; end_ms: number }[];
}

export interface PaperOption extends PaperText {
  key: string;
  remark: string;
}

/** Counted in code points. */
export interface TextRange {
  start: number;
  end: number;
  text: string;
}

export type ItemKind = 'choice' | 'gap' | 'translation' | 'essay';

export interface PaperItem {
  id: number;
  name: string;
  kind: ItemKind;
  points: number;
  stem: PaperText & { zh_text: string };
  options: PaperOption[];
  /** The options are spoken in the recording and not printed. */
  heard: boolean;
  /** The key of a choice, every accepted text of a gap, or the model of a translation or an essay. */
  answers: string[];
  analysis: string;
  analysis_underlines: TextRange[];
  keywords: string;
  /** How to get to the answer; of translations and essays, the scoring points. */
  approach: string;
  pictures: PaperPicture[];
  /** Pictures that a learner must have seen whole before answering. */
  figures: PaperPicture[];
}

export interface GuidePage {
  id: string;
  template: 'custom' | 'section_intro';
  before_item_id: number;
  title: string;
  body: string;
}

export const readingRenderers = ['reading_stem', 'reading_fill', 'reading_image'] as const;
export type ReadingRenderer = (typeof readingRenderers)[number];

/** What the items of a set have in common. */
export interface SetMaterial {
  id: number;
  title: string;
  renderer: ReadingRenderer | '';
  guides: GuidePage[];
  passage: PaperText & { sentences: PaperSentence[] };
  script: ScriptLine[];
  recording: Recording | null;
  /** Its items are about one passage, recording or picture, and a drill takes all or none of them. */
  shared: boolean;
}

export interface SectionHead {
  id: number;
  code: SectionCode;
  name: string;
  intro: string;
}

export interface PaperHead {
  id: number;
  title: string;
  exam_type_id: number;
  year: number;
  /** 0 for an exam that is held once a year. */
  month: number;
  source_type: 'real' | 'mock';
  difficulty: number;
  minutes: number;
  /** Of the text file. */
  source_sha256: string;
}

export type PaperSet = SetMaterial & { items: PaperItem[] };
export type PaperSection = SectionHead & { sets: PaperSet[] };
export type CompiledPaper = PaperHead & { sections: PaperSection[] };

/** Translations and essays are kept, but never judged. */
export const isSubjective = ({ kind }: Pick<PaperItem, 'kind'>): boolean => kind === 'translation' || kind === 'essay';
