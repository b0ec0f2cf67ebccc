import { isKana } from '../../../contract/japanese/kana';
import { hasChineseSigns, hasJapaneseSigns } from './hanSigns';

/** Chinese instructions quote a few kana; a Japanese sentence has far more. */
const LEAST_KANA_SHARE = 0.15;

/** The `lang` of a text that may be Japanese or Chinese. Chinese is the page's own, and needs none. */
export function languageOf(text: string): 'ja' | undefined {
  const letters = text.match(/\p{L}/gu) ?? [];
  if (letters.filter(isKana).length > letters.length * LEAST_KANA_SHARE) return 'ja';
  // The name of a section, such as 読解, has no kana.
  return hasJapaneseSigns(text) && !hasChineseSigns(text) ? 'ja' : undefined;
}
