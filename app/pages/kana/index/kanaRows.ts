import { recordOf, recordsOf, wordIn } from '../../../utils/records/fields';

/** Empty for a gap in the chart. */
export interface KanaCell {
  kana: string;
  roma: string;
}

export interface KanaRow {
  label: string;
  cells: KanaCell[];
}

export const readKanaRows = (chart: unknown, labels: readonly string[]): KanaRow[] =>
  recordsOf(recordOf(chart)['rows']).map(({ cells }, at) => ({
    label: labels[at] ?? '',
    cells: (Array.isArray(cells) ? cells : []).map((cell) => {
      const kana = wordIn(recordOf(cell), 'kana');
      return { kana, roma: kana && wordIn(recordOf(cell), 'romaji') };
    }),
  }));
