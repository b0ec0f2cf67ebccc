import type { ListenLine, ListenMaterial, ListenVideo } from '../../contract/listening';
import { isVideo } from './catalogue';

/** The absolute address of a sound or a film; empty for none. */
export type MediaUrl = (file: string) => string;

const lineRow = ({ id, role, jp, cn, kana, romaji, words, end_ms, sound }: ListenLine, url: MediaUrl) => ({
  id,
  role,
  jp,
  cn,
  furigana: kana,
  romaji,
  words,
  end_ms,
  audio_url: url(sound),
});

const head = ({ id, title, about, cover, level, sound, duration_ms }: ListenMaterial, fav: boolean, url: MediaUrl) => ({
  id,
  title,
  desc: about,
  cover_image: cover,
  level,
  audio_url: url(sound),
  // Players cut what lies beyond it.
  duration_sec: Math.ceil(duration_ms / 1000),
  fav,
});

/** A film's file is a little longer than its pictures: its sound is encoded in blocks. */
const FILM_SLACK_MS = 100;

export const filmFields = ({ topic, cover, sound, duration_ms }: ListenVideo, url: MediaUrl) => ({
  topic,
  cover_image: cover,
  video_url: url(sound),
  audio_url: '',
  duration_sec: Math.ceil((duration_ms + FILM_SLACK_MS) / 1000),
});

export const mediaDetail = (media: ListenMaterial, fav: boolean, url: MediaUrl) => ({
  video: { ...head(media, fav, url), ...(isVideo(media) ? filmFields(media, url) : { topic: '', video_url: '' }) },
  fav,
  subtitles: media.lines.map((line) => ({ ...lineRow(line, url), start_ms: line.start_ms })),
  vocab: media.vocab.map(({ pos, ...word }) => ({ ...word, type: pos })),
  vocab_locked: 0,
});

export const articleDetail = (article: ListenMaterial, fav: boolean, url: MediaUrl) => ({
  article: head(article, fav, url),
  sentences: article.lines.map((line) => ({ ...lineRow(line, url), time_ms: line.start_ms })),
});

export const articleVocab = ({ id, title, level, vocab }: ListenMaterial) => ({
  article: { id, title, level },
  list: vocab,
});
