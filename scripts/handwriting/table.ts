/*
 * Draws every kana of a hand several times, turns the drawings into features, and sums the samples
 * of many hands up in one table. The table has a mean for each kana, but a single scatter shared
 * by them all.
 */
import { FEATURE_COUNT, featuresOf } from '../../server/handwriting/features';
import { piecesOf } from '../../server/handwriting/ink';
import { FEATURE_UNITS, type ShapeTable } from '../../server/handwriting/shapes';
import { seededRandom } from '../../server/questions/random';
import { type Hand, tableKana } from './glyphs';
import { writeKana } from './writing';

/** The features of each kana as one hand writes it, several times. */
export type Samples = Map<string, Float64Array[]>;

/**
 * With the plain drawing this makes 8 samples of a kana for each hand.
 */
const DISTORTIONS = 7;

/** This share of the mean variance is added to each feature's own: eight fonts do not show every way in which hands differ. */
const DOUBT = 0.3;

/**
 * One random source serves all kana in turn, so the order of the Map is part of the result.
 */
export function samplesOf(hand: Hand, seed: string): Samples {
  const random = seededRandom(seed);
  const samples: Samples = new Map();
  for (const [kana, glyph] of hand) {
    const drawings = [writeKana(glyph), ...Array.from({ length: DISTORTIONS }, () => writeKana(glyph, random))];
    const features = drawings.map((ink) => featuresOf(piecesOf(ink).flatMap(({ points }) => points)));
    samples.set(kana, features);
  }
  return samples;
}

export function tableOf(hands: readonly Samples[]): ShapeTable {
  const means: ShapeTable['means'] = {};
  // The scatter is symmetric, so only its lower half is kept: row 0 has 1 number, row 1 has 2, and
  // the last of a row is the variance of that feature.
  const products = Array.from({ length: FEATURE_COUNT }, (_, row) => new Float64Array(row + 1));
  let count = 0;
  for (const kana of tableKana) {
    const samples = hands.flatMap((hand) => hand.get(kana)!);
    const mean = samples[0]!.map((_, at) => samples.reduce((sum, sample) => sum + sample[at]!, 0) / samples.length);
    // A plain array, since JSON would write a typed one as an object. Only the stored mean is
    // rounded; the distances below use the exact one.
    means[kana] = Array.from(mean, (value) => Math.round(value * FEATURE_UNITS));
    for (const sample of samples) {
      // Measured from the kana's own mean, so differences between kana do not swell the scatter.
      const away = sample.map((value, at) => (value - mean[at]!) * FEATURE_UNITS);
      products.forEach((sums, row) => {
        for (let column = 0; column <= row; column += 1) sums[column]! += away[row]! * away[column]!;
      });
    }
    count += samples.length;
  }
  // Still a sum over all samples, like `products`; both are divided by `count` together below.
  const doubt = (DOUBT * products.reduce((sum, sums) => sum + sums.at(-1)!, 0)) / FEATURE_COUNT;
  const scatter = products.map((sums, row) =>
    Array.from(sums, (sum, column) => Math.round((sum + (column === row ? doubt : 0)) / count)),
  );
  return { means, scatter };
}
