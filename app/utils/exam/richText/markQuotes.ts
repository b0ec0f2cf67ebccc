import { splitQuotes } from '../../text/splitQuotes';

/** Chinese HTML whose Japanese carries its `lang`. A quote may begin before a tag and end behind it, as in 「<u>ようか</u>」. */
export function markQuotes(html: string): string {
  const pieces = html.split(/(<[^>]*>)/);
  const parts = splitQuotes(pieces.filter((_piece, at) => at % 2 === 0).join(''));
  const marked = (words: string): string => {
    let result = '';
    while (words) {
      const part = parts[0]!;
      const taken = words.slice(0, part.text.length);
      result += part.lang ? `<span lang="${part.lang}">${taken}</span>` : taken;
      words = words.slice(taken.length);
      part.text = part.text.slice(taken.length);
      if (!part.text) parts.shift();
    }
    return result;
  };
  return pieces.map((piece, at) => (at % 2 ? piece : marked(piece))).join('');
}
