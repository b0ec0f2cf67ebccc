import { shuffled, type Random } from './random';

/** The slips that learners make with the readings of Chinese words: a long vowel, a voiced sound, a doubled consonant, きゅう for きょう. */

const VOICELESS = 'かきくけこさしすせそたてとはひふへほ';
const VOICED = 'がぎぐげござじずぜぞだでどばびぶべぼ';
const HALF_VOICED = 'ぱぴぷぺぽ';

/** Characters that are read voiced by some and voiceless by others (研究所, 三階, 依存): neither is a mistake. */
const WAVERING = /[所階存贈深免軒杯羽足中頃分本匹側]/;

/** Words that are said with a long vowel and with a short one. */
const SHORT_OR_LONG = /女房|人数|本当|格好|面倒|女王|愛想|内緒|詩歌|主従/;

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
  // く and つ close the reading of a character (とく, しゅつ), and no vowel before them is long.
  return CAN_BE_LONG.test(syllable) && !/^([うお]|[くつ]$)/.test(next) ? `${syllable}う` : undefined;
}

const otherGlide = (syllable: string): string | undefined =>
  /[ゅょ]/.test(syllable) ? syllable.replace(/[ゅょ]/, (glide) => (glide === 'ゅ' ? 'ょ' : 'ゅ')) : undefined;

/** Readings taken from Chinese have one of these sounds; the slips above are not made with others (手筈, 息子). */
export const soundsChinese = (kana: string): boolean =>
  /[んっゃゅょ]|[うくすつぬふむゆるおこそとのほもよろごぞどぼぽ]う|[えけせてねへめれげぜでべぺ]い|.[くつ]./.test(kana);

/** How much two readings of the same length have in common: kana in the same place, those that differ in voice for half. */
export function likeness(one: string, other: string): number {
  let same = 0;
  for (let at = 0; at < one.length; at += 1) {
    if (one[at] === other[at]) same += 1;
    else if (one[at]!.normalize('NFD')[0] === other[at]?.normalize('NFD')[0]) same += 0.5;
  }
  return same;
}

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
  const lengths = SHORT_OR_LONG.test(headword)
    ? []
    : slipsOf((syllable, at) => otherLength(syllable, syllables[at + 1]));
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
