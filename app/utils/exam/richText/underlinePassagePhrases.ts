import { escapeHtml, isBlank } from './htmlTags';
import { paragraphsOf } from './paragraphs';

function phrasesQuotedIn(stem: string): string[] {
  if (!/文中|下線|傍線/.test(stem)) return [];
  const quoted = [...stem.matchAll(/「([^」]{1,120})」/g)].map(([, phrase]) => phrase!.trim());
  const bracketed = /文中[のに]?\s*(（[^）]{1,24}）)/.exec(stem)?.[1] ?? '';
  return [...quoted, bracketed].filter(Boolean);
}

/** Takes the phrases that it underlines out of `waiting`. A phrase may lie inside an earlier one, but not across its edge. */
function paragraphHtml(text: string, waiting: Set<string>): string {
  const ranges: { start: number; end: number }[] = [];
  const crossesAnEdge = (start: number, end: number) =>
    ranges.some((range) => [range.start, range.end].some((edge) => start < edge && edge < end));

  for (const phrase of waiting) {
    let start = text.indexOf(phrase);
    while (start >= 0 && crossesAnEdge(start, start + phrase.length)) start = text.indexOf(phrase, start + 1);
    if (start < 0) continue;
    ranges.push({ start, end: start + phrase.length });
    waiting.delete(phrase);
  }

  const edges = ranges
    .flatMap(({ start, end }) => [
      { at: start, tag: '<u>' },
      { at: end, tag: '</u>' },
    ])
    .sort((a, b) => a.at - b.at || b.tag.length - a.tag.length);
  const marked = edges.map(({ at, tag }, index) => escapeHtml(text.slice(edges[index - 1]?.at ?? 0, at)) + tag);
  return `<p>${marked.join('')}${escapeHtml(text.slice(edges.at(-1)?.at ?? 0))}</p>`;
}

/** A passage that came as plain text, with the phrases underlined that its questions quote. One with HTML of its own is left alone. */
export function underlinePassagePhrases(
  passageHtml: string,
  passageText: string,
  stems: readonly string[] = [],
): string {
  if (!isBlank(passageHtml) || !passageText) return passageHtml;
  const phrases = stems.flatMap(phrasesQuotedIn).filter((phrase) => passageText.includes(phrase));
  if (phrases.length === 0) return passageHtml;

  const waiting = new Set(phrases.sort((a, b) => b.length - a.length));
  return paragraphsOf(passageText)
    .map((line) => paragraphHtml(line, waiting))
    .join('');
}
