/*
 * Turns catalogue materials into answer objects: fields are renamed, file names become addresses
 * and lengths become whole seconds. The parts that media and articles share are built once, and
 * the exported functions add what differs.
 */
import type { ListenLine, ListenMaterial, ListenVideo } from '../../contract/listening';
import type {
  ArticleVocab,
  FilmFields,
  ListenArticleDetail,
  ListenLineRow,
  ListenMaterialHead,
  MediaDetail,
} from '../../contract/listeningAnswers';
import { isVideo } from './catalogue';

/** Empty for none. */
const mediaPath = (file: string): string => file && `/api/listen/media/${file}`;

/**
 * Leaves out start_ms, because mediaDetail sends it under that name and articleDetail as time_ms.
 */
const lineRow = ({ id, role, jp, cn, kana, romaji, words, end_ms, sound }: ListenLine): ListenLineRow => ({
  id,
  role,
  jp,
  cn,
  furigana: kana,
  romaji,
  words,
  end_ms,
  audio_url: mediaPath(sound),
});

const head = (
  { id, title, about, cover, level, sound, duration_ms }: ListenMaterial,
  fav: boolean,
): ListenMaterialHead => ({
  id,
  title,
  desc: about,
  cover_image: cover,
  level,
  audio_url: mediaPath(sound),
  // Players cut what lies beyond it.
  duration_sec: Math.ceil(duration_ms / 1000),
  fav,
});

/** A film's file is a little longer than its pictures: its sound is encoded in blocks. */
const FILM_SLACK_MS = 100;

/**
 * With 12950 ms the slack gives 13050 and so 14 seconds, where head would give 13.
 */
export const filmFields = ({ topic, cover, sound, duration_ms }: ListenVideo): FilmFields => ({
  topic,
  cover_image: cover,
  video_url: mediaPath(sound),
  audio_url: '',
  duration_sec: Math.ceil((duration_ms + FILM_SLACK_MS) / 1000),
});

/**
 * A film's fields are spread after those of head so that they win: the audio address becomes empty
 * and the duration includes the slack.
 */
export const mediaDetail = (media: ListenMaterial, fav: boolean): MediaDetail => ({
  video: { ...head(media, fav), ...(isVideo(media) ? filmFields(media) : { topic: '', video_url: '' }) },
  fav,
  subtitles: media.lines.map((line) => ({ ...lineRow(line), start_ms: line.start_ms })),
  vocab: media.vocab.map(({ pos, ...word }) => ({ ...word, type: pos })),
  vocab_locked: 0,
});

export const articleDetail = (article: ListenMaterial, fav: boolean): ListenArticleDetail => ({
  article: head(article, fav),
  sentences: article.lines.map((line) => ({ ...lineRow(line), time_ms: line.start_ms })),
});

export const articleVocab = ({ id, title, level, vocab }: ListenMaterial): ArticleVocab => ({
  article: { id, title, level },
  list: vocab,
});
