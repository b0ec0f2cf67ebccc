/*
 * Turns an unchecked chart into rows of plain text, pairing each row with the label at the same
 * position; a row beyond the labels gets an empty one.
 */
import type { KanaChart } from '../../../../contract/dictionary';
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

type SentRow = KanaChart['rows'][number];

export const readKanaRows = (chart: unknown, labels: readonly string[]): KanaRow[] =>
  recordsOf<SentRow>(recordOf<KanaChart>(chart).rows).map(({ cells }, at) => ({
    label: labels[at] ?? '',
    cells: (Array.isArray(cells) ? cells : []).map((cell) => {
      const known = recordOf<SentRow['cells'][number]>(cell);
      const kana = wordIn(known, 'kana');
      // Without a kana the reading stays empty too: a `null` cell becomes two empty strings.
      return { kana, roma: kana && wordIn(known, 'romaji') };
    }),
  }));
