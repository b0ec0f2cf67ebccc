import type { KanaChart } from '../dictionary';
import { toKatakana } from './kana';
import { kanaToRomaji } from './romaji';

type KanaType = 'hiragana' | 'katakana';

/** A dot is a gap. */
const rows =
  'あいうえお かきくけこ さしすせそ たちつてと なにぬねの はひふへほ まみむめも や・ゆ・よ らりるれろ わ・・・を ん・・・・';
const voicedRows = 'がぎぐげご ざじずぜぞ だぢづでど ばびぶべぼ ぱぴぷぺぽ';

/** These sound like お, じ and ず: the chart tells how they are typed. */
const typed: Readonly<Record<string, string>> = { を: 'wo', ぢ: 'di', づ: 'du' };

const chart = (kanaRows: string, type: KanaType): KanaChart => ({
  rows: kanaRows
    .split(' ')
    .map((row) => ({ cells: [...row].map((kana) => (kana === '・' ? null : cell(kana, type))) })),
});

const cell = (kana: string, type: KanaType) => ({
  kana: type === 'katakana' ? toKatakana(kana) : kana,
  romaji: typed[kana] ?? kanaToRomaji(kana),
});

export const kanaChart = (type: KanaType): KanaChart => chart(rows, type);

/** The voiced and half-voiced sounds. */
export const voicedKanaChart = (type: KanaType): KanaChart => chart(voicedRows, type);
