/*
 * Turns a word into ink on a pad of 320 by 180, so that tests can feed the reader without a
 * picture file. `strokesOf` scales and places the strokes of each kana, and `drawn` walks along
 * them in short steps that the pen dabs into the ink. Apart from the blank, each character must be
 * in the table: another one throws.
 */
import { blankInk, type Ink, type Point } from './ink';
import { dab } from './pen';

/** Kana as strokes on a square of 100, noted down freehand. No font had a part in them. */
const strokesOfKana: Record<string, string> = {
  あ: '22,28 50,26 76,22 | 44,8 42,40 44,66 50,86 | 68,40 56,64 36,84 20,82 18,68 34,52 60,46 80,54 84,72 74,86 58,93',
  い: '18,22 17,50 24,74 34,82 40,68 | 70,26 82,44 86,66',
  う: '36,10 52,14 64,18 | 22,42 50,33 70,38 73,58 62,80 40,93',
  か: '10,38 38,32 54,36 56,58 48,84 38,88 30,80 | 38,10 30,46 14,86 | 72,28 84,44 90,62',
  が: '8,40 36,34 50,38 52,58 45,84 36,88 28,80 | 34,12 27,48 12,86 | 66,38 77,52 82,70 | 72,12 79,25 | 86,7 93,20',
  く: '66,10 46,32 28,50 46,68 68,92',
  こ: '26,24 52,21 72,24 62,33 | 22,62 26,78 50,83 80,79',
  さ: '18,32 50,28 82,20 | 46,8 58,34 73,58 58,53 | 28,62 30,80 50,89 72,88',
  し: '32,10 30,46 31,76 44,90 64,84 82,64',
  す: '10,28 50,26 90,26 | 56,8 56,40 55,62 44,69 36,58 44,47 55,52 57,70 51,85 38,95',
  た: '14,28 34,26 54,23 | 38,8 29,48 14,90 | 54,48 70,45 84,47 | 50,70 55,83 70,87 88,85',
  つ: '10,40 42,29 72,28 88,42 84,62 64,74 42,78',
  て: '12,24 48,20 88,15 62,28 46,48 46,70 60,84 76,88',
  と: '34,10 38,28 45,46 | 76,32 48,46 26,64 28,82 52,88 80,86',
  ね: '28,8 27,50 27,92 | 10,32 32,28 22,52 9,76 34,46 60,28 78,34 82,58 76,80 60,87 50,78 60,68 78,73 93,86',
  の: '52,22 47,52 34,78 22,78 13,60 20,36 44,21 70,24 86,44 83,68 68,82 54,87',
  も: '46,8 38,44 36,74 48,90 68,88 79,72 74,54 | 20,30 42,34 62,33 | 16,52 38,57 60,56',
  り: '30,12 25,36 27,58 35,46 | 68,12 73,40 69,68 56,86 42,94',
  ん: '52,8 34,48 14,88 32,60 46,54 52,66 54,84 66,88 80,78 89,60',
  カ: '14,34 50,32 82,32 80,60 72,86 58,82 | 48,10 45,46 34,72 16,90',
  メ: '74,12 62,46 44,72 18,90 | 30,34 56,52 80,76',
  ラ: '28,16 52,16 74,16 | 16,40 50,39 82,39 72,66 56,82 34,92',
  ー: '10,51 50,48 90,50',
};

export const drawableKana = Object.keys(strokesOfKana);

/** The strokes of a word on the page's pad, in px. A blank begins the second row. */
export function strokesOf(word: string): Point[][] {
  // Two blanks together would make an empty row, which still takes its share of the height.
  const rows = word.split(' ');
  // The longest row sets the size for all rows: four kana keep 72, since 300 / 4 is 75, and five
  // shrink to 60.
  const size = Math.min(72, 300 / Math.max(...rows.map(({ length }) => length)));
  return rows.flatMap((row, rowNo) =>
    [...row].flatMap((kana, at) =>
      strokesOfKana[kana]!.split(' | ').map((stroke) =>
        stroke.split(' ').map((point): Point => {
          const [x = 0, y = 0] = point.split(',').map(Number);
          // Rows are centred in equal bands of the height: two rows of size 60 have their tops at
          // 15 and 105. Every second kana sits 4 px lower, so that the line is uneven.
          const top = ((rowNo + 0.5) * 180) / rows.length - size / 2 + (at % 2) * 4;
          return [8 + (at + x / 100) * size, top + (y / 100) * size];
        }),
      ),
    ),
  );
}

const STEPS_A_LINE = 60;

export function drawn(word: string): Ink {
  const ink = blankInk(320, 180);
  for (const stroke of word ? strokesOf(word) : []) {
    // After `slice(1)` the index `at` names the preceding point in the full stroke, which is where
    // this line starts.
    stroke.slice(1).forEach(([x, y], at) => {
      const [fromX, fromY] = stroke[at]!;
      // Both ends are included, which makes 61 points, less than 2 px apart even at size 72.
      const shares = Array.from({ length: STEPS_A_LINE + 1 }, (_, step) => step / STEPS_A_LINE);
      dab(
        ink,
        shares.map((share) => [fromX + (x - fromX) * share, fromY + (y - fromY) * share]),
      );
    });
  }
  return ink;
}
