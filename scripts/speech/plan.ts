import type { CompiledEntry } from '../../contract/content';
import { toHiragana, toKatakana } from '../../contract/japanese/kana';
import type { ListenMaterial } from '../../contract/listening';
import { entryText, spokenWord, type SpeechIndex } from '../../contract/speech';

/** Something to say: a text as it stands, or a word by its reading and accent. */
export interface Utterance {
  text: string;
  kana?: string;
  pitch?: string;
}

interface SpeechPlan {
  /** By what is spoken, which names the clip. */
  utterances: Map<string, Utterance>;
  index: SpeechIndex;
}

const KANA =
  'あいうえおかきくけこさしすせそたちつてとなにぬねのはひふへほまみむめもやゆよらりるれろわをん' +
  'がぎぐげござじずぜぞだぢづでどばびぶべぼぱぴぷぺぽ';
const YOON_ROWS = 'きしちにひみりぎじぢびぴ';

const allKana = [...KANA, ...[...YOON_ROWS].flatMap((row) => [...'ゃゅょ'].map((small) => row + small))];

/** は, へ and を sound otherwise as particles. */
const particles: Record<string, string> = { は: 'ワ', へ: 'エ', を: 'オ' };

/** All that is heard on a fresh install. `respelled` says what to speak for texts that would be misread. */
export function planSpeech(
  entries: CompiledEntry[],
  respelled: Record<string, string>,
  articles: readonly Pick<ListenMaterial, 'lines'>[] = [],
): SpeechPlan {
  const utterances = new Map<string, Utterance>();
  const index: SpeechIndex = {};
  /** The first to ask decides how a text usually sounds. */
  const say = (text: string, spoken: string, utterance: Utterance): boolean => {
    if (!utterances.has(spoken)) utterances.set(spoken, utterance);
    index[text] ??= spoken;
    return index[text] === spoken;
  };

  // Katakana alone is read sound by sound: は is never taken for the particle.
  for (const kana of allKana) {
    const katakana = toKatakana(kana);
    for (const text of [kana, katakana]) say(text, katakana, { text: katakana, kana: katakana, pitch: '0' });
  }
  for (const entry of entries) {
    for (const part of entry.pos_list) {
      const { kana, pitch } = part;
      const particle = part.pos === '助词' ? particles[kana] : undefined;
      const spoken = particle ?? spokenWord(kana, pitch);
      const word =
        particle === undefined ? { text: entry.headword, kana, pitch } : { text: particle, kana: particle, pitch: '0' };
      for (const text of [kana, entry.headword]) {
        if (!say(text, spoken, word)) index[entryText(text, entry.id)] ??= spoken;
      }
      const examples = part.examples.map((example) => example.jp_text);
      for (const text of [...examples, ...part.phrases.map((phrase) => phrase.phrase_jp)]) {
        say(text, respelled[text] ?? text, { text: respelled[text] ?? text });
      }
    }
  }
  // The article player has each sentence read when the article's own sound is missing or fails.
  for (const { jp, spoken } of articles.flatMap(({ lines }) => lines)) say(jp, spoken, { text: spoken });
  return { utterances, index: Object.fromEntries(Object.entries(index).filter(([text, spoken]) => text !== spoken)) };
}

export function sameKana(left: string, right: string): boolean {
  return toHiragana(left) === toHiragana(right);
}
