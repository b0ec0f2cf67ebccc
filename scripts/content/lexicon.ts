import { foldJapanese, hasKanji, toHiragana } from '../../contract/japanese/kana';
import { entryName, type SourceEntry } from './notation';

/** Finds the entry that a name or a word of a sentence means. */
export class Lexicon {
  private readonly byHeadword = new Map<string, SourceEntry[]>();
  private readonly byKana = new Map<string, SourceEntry[]>();
  private readonly bySpelling = new Map<string, SourceEntry[]>();

  constructor(entries: SourceEntry[]) {
    for (const entry of entries) {
      add(this.byHeadword, entry.headword, entry);
      for (const { text } of entry.spellings) add(this.bySpelling, text, entry);
      for (const kana of new Set(entry.parts.map((part) => foldJapanese(part.kana)))) add(this.byKana, kana, entry);
    }
  }

  /** The entries a hand-written name fits: one, unless the name is unknown or needs its 【kana】. */
  named(name: string): SourceEntry[] {
    const match = /^(.+?)【(.+)】$/.exec(name);
    const found = this.byHeadword.get(match?.[1] ?? name) ?? [];
    return match === null
      ? found
      : found.filter((entry) => entryName(entry.headword, entry.kana) === name || entry.kana === match[2]);
  }

  /**
   * What finds this entry when it is looked up. Several are written 開く: the reading tells ひらく from あく, unless it too belongs to other
   * words. やめる does, but leads to 止める first, and 止める alone to とめる.
   */
  lookUpText(entry: SourceEntry): string {
    const { headword, kana } = entry;
    const written = this.byHeadword.get(headword) ?? [];
    const sounding = this.soundingLike(kana);
    const isClear = sounding.length < 2 || (sounding[0] === entry && written[0] !== entry);
    return written.length > 1 && isClear ? kana : headword;
  }

  soundingLike(kana: string): SourceEntry[] {
    return this.byKana.get(foldJapanese(kana)) ?? [];
  }

  /** Whether an entry is written and read like this. */
  reads(headword: string, kana: string): boolean {
    const entries = this.byHeadword.get(headword) ?? [];
    return entries.some((entry) => entry.parts.some((part) => foldJapanese(part.kana) === foldJapanese(kana)));
  }

  /** The entry for a word as a sentence writes it: another spelling (子ども), or a form that is a word of its own (飲める). */
  lookUp(lemma: string, kana: string): SourceEntry | null {
    const reading = foldJapanese(kana);
    const written = this.byHeadword.get(lemma) ?? [];
    const exact = written.find((entry) => foldJapanese(entry.kana) === reading) ?? written[0];
    if (exact !== undefined) return exact;
    const [spelled] = this.bySpelling.get(lemma) ?? [];
    if (spelled !== undefined) return spelled;
    const alike = this.byKana.get(reading) ?? [];
    const variant = alike.find((entry) => (hasKanji(lemma) ? sharesKanji(entry.headword, lemma) : lemma.length > 1));
    const [source] = sourceVerbs(lemma).flatMap((verb) => this.byHeadword.get(verb) ?? []);
    // In kana alone many words look the same: 書ける comes from 書く, not from かける.
    return variant ?? source ?? alike.find((entry) => !hasKanji(entry.headword)) ?? null;
  }

  /** Cuts a compound into two words that have entries (日本語 when only 日本 and 語 have one). */
  cut(surface: string, kana: string): { surface: string; kana: string; entry: SourceEntry }[] | null {
    const reading = toHiragana(kana);
    for (let at = surface.length - 1; at > 0; at -= 1) {
      const heads = this.byHeadword.get(surface.slice(0, at)) ?? [];
      const tails = this.byHeadword.get(surface.slice(at)) ?? [];
      for (const head of heads) {
        const tail = tails.find((entry) => toHiragana(head.kana) + toHiragana(entry.kana) === reading);
        if (tail === undefined) continue;
        return [
          { surface: surface.slice(0, at), kana: head.kana, entry: head },
          { surface: surface.slice(at), kana: tail.kana, entry: tail },
        ];
      }
    }
    return null;
  }
}

function add(map: Map<string, SourceEntry[]>, key: string, entry: SourceEntry): void {
  const list = map.get(key);
  if (list === undefined) map.set(key, [entry]);
  else list.push(entry);
}

/** 子ども is 子供 with less kanji; 自信 and 自身 are two words. */
function sharesKanji(headword: string, lemma: string): boolean {
  const isWithin = (one: string, other: string): boolean =>
    hasKanji(one) && [...one].every((character) => !hasKanji(character) || other.includes(character));
  return isWithin(headword, lemma) || isWithin(lemma, headword);
}

const verbRows = [
  ['う', 'い', 'え'],
  ['く', 'き', 'け'],
  ['ぐ', 'ぎ', 'げ'],
  ['す', 'し', 'せ'],
  ['つ', 'ち', 'て'],
  ['ぶ', 'び', 'べ'],
  ['む', 'み', 'め'],
  ['る', 'り', 'れ'],
] as const;

/** The analyser takes 飲める for a verb and 帰り and 考え for nouns of their own; learners look up 飲む, 帰る and 考える. */
function sourceVerbs(lemma: string): string[] {
  if (lemma.length < 2) return [];
  return verbRows.flatMap(([ending, polite, potential]) => {
    if (lemma.endsWith(`${potential}る`) && lemma.length > 2) return [lemma.slice(0, -2) + ending];
    if (lemma.endsWith(polite)) return [lemma.slice(0, -1) + ending, `${lemma}る`];
    return lemma.endsWith(potential) ? [`${lemma}る`] : [];
  });
}
