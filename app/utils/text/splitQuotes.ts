/** A quote is Japanese if it has kana. Words in kana alone need no quotes: no Chinese is written so. */
const JAPANESE = /(「[^「」]*[ぁ-ゖァ-ヺ][^「」]*」|[ぁ-ゖァ-ヺ][ぁ-ゖァ-ヺー]+)/;

/** The parts of a Chinese text, those in Japanese with their `lang`. */
export const splitQuotes = (text: string): { text: string; lang?: 'ja' }[] =>
  text
    .split(JAPANESE)
    .map((part, at) => (at % 2 ? { text: part, lang: 'ja' as const } : { text: part }))
    .filter((part) => part.text);
