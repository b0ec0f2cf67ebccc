import type { ListenLine, ListenMaterial } from '../../contract/listening';

/** The absolute address of a sound file; empty for none. */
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

export const mediaDetail = (media: ListenMaterial, fav: boolean, url: MediaUrl) => ({
  video: { ...head(media, fav, url), video_url: '' },
  subtitles: media.lines.map((line) => ({ ...lineRow(line, url), start_ms: line.start_ms })),
});

export const articleDetail = (article: ListenMaterial, fav: boolean, url: MediaUrl) => ({
  article: head(article, fav, url),
  sentences: article.lines.map((line) => ({ ...lineRow(line, url), time_ms: line.start_ms })),
});

export const articleVocab = ({ id, title, level, vocab }: ListenMaterial) => ({
  article: { id, title, level },
  list: vocab,
});
