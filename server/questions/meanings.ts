/** What Chinese glosses say, as far as it takes to tell whether two of them may mean the same. */

/** Characters that make words of every kind and say nothing of their meaning. */
const EMPTY_CHARACTERS = new Set('的地得了着子儿者们之等');

/** Characters that say nearly the same as the first of their row, in words that have none in common: 是 and 嗯, 于是 and 所以. */
const KINDRED = new Map(
  ['是嗯', '于所', '去访', '对烦', '且还', '妙糊'].flatMap((row) =>
    [...row].map((character) => [character, row[0]!] as const),
  ),
);

const kinOf = (character: string): string => KINDRED.get(character) ?? character;

const NUMERALS = /[〇零一二两三四五六七八九十百千万]+/;

const withoutRemarks = (gloss: string): string => gloss.replace(/（[^（）]*）|\([^()]*\)/g, '');

export interface Meaning {
  /** The characters that carry it. */
  characters: ReadonlySet<string>;
  /** For one of a counted row, the row and the place in it: 星期三 is 三 of 星期#. */
  counted?: { row: string; number: string };
}

/** The meaning of a word with these glosses, the main one first. */
export function meaningOf(glosses: readonly string[]): Meaning {
  // A particle may be explained by a remark alone.
  const texts = glosses.map((gloss) => (/\p{L}/u.test(withoutRemarks(gloss)) ? withoutRemarks(gloss) : gloss));
  const letters = texts.join('').toLowerCase().match(/\p{L}/gu) ?? [];
  const telling = letters.filter((letter) => !EMPTY_CHARACTERS.has(letter));
  const main = texts[0]?.split(/[；;，,、]/)[0] ?? '';
  const number = NUMERALS.exec(main)?.[0];
  return {
    characters: new Set(telling.length > 0 ? telling : letters),
    ...(number && { counted: { row: main.replace(NUMERALS, '#'), number: number.replace('两', '二') } }),
  };
}

/**
 * Chinese synonyms nearly always have a character in common (高兴, 兴奋; 商量, 商谈). That rules out more pairs than need be, which costs
 * nothing: there are words enough.
 */
export function mayMeanTheSame(one: Meaning, other: Meaning): boolean {
  if (one.counted && one.counted.row === other.counted?.row) return one.counted.number === other.counted.number;
  const kindred = new Set([...other.characters].map(kinOf));
  return [...one.characters].some((character) => kindred.has(kinOf(character)));
}

/** Whether something of a meaning stands among these characters, such as those of a translation. */
export const shows = (characters: ReadonlySet<string>, meaning: Meaning): boolean =>
  [...meaning.characters].some((character) => characters.has(character));
