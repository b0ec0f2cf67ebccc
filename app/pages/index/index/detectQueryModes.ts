import type { LookupQueryType } from '../../../utils/dictionary/lookup/lookup';

const kana = /[\u3040-\u30ff\uff66-\uff9f]/;
const romaji = /^[a-z0-9\s'’-]+$/i;

/** Kana and Latin letters can only be Japanese; anything else may be a Japanese or a Chinese word. */
export const detectQueryModes = (text: string): LookupQueryType =>
  kana.test(text) || romaji.test(text) ? 'jp' : 'auto';
