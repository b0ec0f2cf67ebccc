import type { KanaChart } from '../../contract/dictionary';
import { toKatakana } from '../../contract/japanese/kana';
import { kanaToRomaji } from '../../contract/japanese/romaji';

/** A dot is a gap. */
const rows =
  'あいうえお かきくけこ さしすせそ たちつてと なにぬねの はひふへほ まみむめも や・ゆ・よ らりるれろ わ・・・を ん・・・・';

export type KanaType = 'hiragana' | 'katakana';

export const kanaChart = (type: KanaType): KanaChart => ({
  rows: rows.split(' ').map((row) => ({ cells: [...row].map((kana) => (kana === '・' ? null : cell(kana, type))) })),
});

const cell = (kana: string, type: KanaType) => ({
  kana: type === 'katakana' ? toKatakana(kana) : kana,
  // Alone it is said like お; the chart tells how it is typed.
  romaji: kana === 'を' ? 'wo' : kanaToRomaji(kana),
});
