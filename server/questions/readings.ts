import { shuffled, type Random } from './random';

/** The slips that learners make with the readings of Chinese words: a long vowel, a voiced sound, a doubled consonant, きゅう for きょう. */

const VOICELESS = 'かきくけこさしすせそたてとはひふへほ';
const VOICED = 'がぎぐげござじずぜぞだでどばびぶべぼ';
const HALF_VOICED = 'ぱぴぷぺぽ';

/** Characters that are read voiced by some and voiceless by others (研究所, 三階, 依存): neither is a mistake. */
const WAVERING = /[所階存贈深免軒杯羽足中頃分本匹]/;

const CAN_BE_LONG = /[こごそぞとどのほぼぽもよろょゅ]$/;

/** A syllable with all that belongs to it: きょう, がっ, しん. */
const SYLLABLE = /.[ゃゅょ]?(?:(?<=[おこごそぞとどのほぼぽもよろょゅくぐすずつふゆ])う)?[っん]?/g;

function otherVoice(syllable: string): string | undefined {
  const [first = '', rest] = [syllable[0], syllable.slice(1)];
  const other =
    VOICED[VOICELESS.indexOf(first)] ?? VOICELESS[VOICED.indexOf(first)] ?? 'ばびぶべぼ'[HALF_VOICED.indexOf(first)];
  return other && other + rest;
}

function otherLength(syllable: string, next = ''): string | undefined {
  if (syllable.length > 1 && /[うっ]$/.test(syllable)) return syllable.slice(0, -1);

  return CAN_BE_LONG.test(syllable) && !/^[うお]/.test(next) ? `${syllable}う` : undefined;
}

const otherGlide = (syllable: string): string | undefined =>
  /[ゅょ]/.test(syllable) ? syllable.replace(/[ゅょ]/, (glide) => (glide === 'ゅ' ? 'ょ' : 'ゅ')) : undefined;

interface Slip {
  at: number;
  change(syllable: string): string | undefined;
}

/**
 * Sets of three wrong readings: one slip, another, and both. Were each a single slip away from the right reading, that would give
 * itself away as the one in the middle.
 */
export function* misreadings(headword: string, kana: string, random: Random): Generator<string[]> {
  const syllables: string[] = kana.match(SYLLABLE) ?? [];
  const slipsOf = (change: (syllable: string, at: number) => string | undefined): Slip[] =>
    shuffled(
      syllables.flatMap((syllable, at) =>
        change(syllable, at) ? { at, change: (now: string) => change(now, at) } : [],
      ),
      random,
    );
  // Within a word く closes the reading of a character (がく, こく), and is never voiced there.
  const isVoiceable = (at: number): boolean =>
    !syllables[at - 1]?.endsWith('っ') && !(at > 0 && syllables[at] === 'く');
  const lengths = slipsOf((syllable, at) => otherLength(syllable, syllables[at + 1]));
  const voices = WAVERING.test(headword)
    ? []
    : slipsOf((syllable, at) => (isVoiceable(at) ? otherVoice(syllable) : undefined));
  const slips = [...lengths.slice(0, 1), ...voices, ...lengths.slice(1), ...slipsOf(otherGlide)];

  const read = (...made: Slip[]): string => {
    const changed = [...syllables];
    for (const { at, change } of made) changed[at] = change(changed[at]!) ?? changed[at]!;
    return changed.join('');
  };
  for (const [index, one] of slips.entries()) {
    for (const other of slips.slice(index + 1)) yield [read(one), read(other), read(one, other)];
  }
}
