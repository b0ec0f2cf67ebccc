import type { ListenWord } from '../../../../contract/listening';
import type { ArticleSentenceRow, SubtitleRow } from '../../../../contract/listeningAnswers';
import { mediaFileUrl } from '../../audio/wordAudioUrl';
import { type FieldsOf, type NameIn, recordsOf, textIn, wordIn } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { decodeNestedHtmlEntities } from '../../text/htmlEntities';
import { type ListenToken, normalizeListenTokens } from './tokens';

/** One line of a dialogue, a video or an article. */
export interface ListenSubtitleLine {
  /** 0 where the server gave none. */
  id: number;
  role: string;
  jp: string;
  cn: string;
  furigana: string;
  romaji: string;
  words: ListenToken[];
  /** Its own sound file; mostly empty. */
  audioUrl: string;
  startMs: number;
  /** Not after `startMs` where the end is unknown. */
  endMs: number;
}

export const decodedIn = <Row extends object>(record: Row, ...names: NameIn<Row>[]): string =>
  decodeNestedHtmlEntities(textIn(record, ...names));

type LineFields = FieldsOf<SubtitleRow | ArticleSentenceRow, 'kana' | 'furi' | 'roma'>;

export function readSubtitleLine(line: LineFields): ListenSubtitleLine {
  const jp = decodedIn(line, 'jp');
  const romajiOfWords = recordsOf<FieldsOf<ListenWord, 'romaji'>>(line.words).flatMap(
    (word) => wordIn(word, 'roma', 'romaji') || [],
  );
  return {
    id: positiveId(line.id),
    role: decodedIn(line, 'role').trim(),
    jp,
    cn: decodedIn(line, 'cn'),
    furigana: decodedIn(line, 'furigana', 'kana', 'furi'),
    romaji: decodedIn(line, 'romaji', 'roma') || romajiOfWords.join(' '),
    words: normalizeListenTokens(line.words, jp),
    audioUrl: mediaFileUrl(wordIn(line, 'audio_url')),
    startMs: Number(line.start_ms) || 0,
    endMs: Number(line.end_ms) || 0,
  };
}

/** Where a line is heard: its own file whole, else its stretch of the file of all. */
export const stretchOf = ({ audioUrl, startMs, endMs }: ListenSubtitleLine, wholeUrl: string) =>
  audioUrl ? { url: audioUrl, startMs: 0, endMs: 0 } : { url: wholeUrl, startMs: Math.max(0, startMs), endMs };
