import type { FuriganaSegment } from '../../../contract/content';
import type { EntryDetailRecord } from '../../../contract/dictionary';
import { type FieldsOf, recordsOf, textIn, wordIn } from '../records/fields';

/** A piece of a sentence, with its reading above it. */
export interface SentenceSegment {
  base: string;
  ruby: string;
  /** Belongs to the word that the sentence is for. */
  isKey: boolean;
  lemma: string;
  /** A tap looks it up. */
  tappable: boolean;
}

export interface WordExample {
  id: string;
  /** Number of the sense that it shows; empty when it stands for the whole word. */
  senseNo: string;
  /** Such as "N4". */
  level: string;
  hasRuby: boolean;
  segments: SentenceSegment[];
  /** The whole sentence in kana. */
  furigana: string;
  cn: string;
  audio: StoredAudio;
}

/** A sound file that a record names. */
interface StoredAudio {
  audio_url: string;
  audio_version: string;
}

type AudioFields = FieldsOf<
  Pick<EntryDetailRecord['entry'], 'audio_url' | 'audio_version'>,
  'audioUrl' | 'audio_attachment' | 'audioVersion'
>;

export const readStoredAudio = (record: AudioFields): StoredAudio => ({
  audio_url: wordIn(record, 'audio_url', 'audioUrl', 'audio_attachment'),
  audio_version: wordIn(record, 'audio_version', 'audioVersion'),
});

/** Kanji, or a word in katakana. */
const looksLikeWord = /[\u4e00-\u9fff々〆ヶ]|[\u30a1-\u30f6ー]{2}/;

function readSegment(segment: FieldsOf<FuriganaSegment, 'b' | 'r' | 'k' | 'l'>): SentenceSegment {
  const base = textIn(segment, 'base', 'b');
  const lemma = textIn(segment, 'lemma', 'l');
  return {
    base,
    ruby: textIn(segment, 'ruby', 'r'),
    isKey: Number(segment.key ?? segment.k) === 1,
    lemma,
    tappable: looksLikeWord.test(base) || lemma !== '',
  };
}

type ExampleFields = FieldsOf<EntryDetailRecord['examples'][number], 'difficulty_level'>;

/** Examples of the senses that are shown, and those of no sense in particular. */
export function readExamples(examples: unknown, senses: readonly { id: string; sense_no: string }[]): WordExample[] {
  return recordsOf(examples).flatMap((example: ExampleFields) => {
    const senseId = wordIn(example, 'sense_id');
    const sense = senses.find(({ id }) => id !== '' && id === senseId);
    if (!sense && senseId && Number(senseId) !== 0) return [];

    const segments = recordsOf(example.furigana_segments)
      .map(readSegment)
      .filter(({ base }) => base);
    const sentence = { base: textIn(example, 'jp_text'), ruby: '', isKey: false, lemma: '', tappable: false };
    const difficulty = Number(example.difficulty_level);
    return {
      id: wordIn(example, 'id'),
      senseNo: sense?.sense_no ?? '',
      level: wordIn(example, 'difficulty_label') || ([1, 2, 3].includes(difficulty) ? `N${difficulty}` : ''),
      hasRuby: segments.length > 0,
      segments: segments.length > 0 ? segments : [sentence],
      furigana: textIn(example, 'jp_furigana'),
      cn: textIn(example, 'zh_text'),
      audio: readStoredAudio(example),
    };
  });
}
