/*
 * Runs from top to bottom: it reads the fonts as hands, makes samples of them, lets `tryHands`
 * measure the recogniser and prints the shares. The shape table is written last, from the samples
 * of all hands, while the trial leaves out the hand it tests.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import type { CompiledEntry } from '../../contract/content';
import { SHAPE_TABLE_FILE } from '../../server/handwriting/shapes';
import { readHands } from './glyphs';
import { samplesOf, tableOf } from './table';
import { type Tally, tryHands } from './trial';

/** `npm run handwriting -- FOLDER`: measures the kana recogniser with the fonts in that folder, and writes its table if it is good enough. */

const LEAST_RIGHT = 0.9;
/**
 * The share of words with one wrong kana that may still be accepted.
 */
const MOST_WRONG = 0.01;

const folder = process.argv[2];
if (!folder) throw new Error('Name the folder with the fonts of content/handwriting/LICENSE.md');

const hands = await readHands(folder);
/**
 * The seed depends on the place of the hand, so the same fonts give the same samples again.
 */
const samples = hands.map((hand, at) => samplesOf(hand, `hand ${at}`));
const dictionary = JSON.parse(readFileSync('content/compiled/dictionary.json', 'utf8')) as CompiledEntry[];
/**
 * Words that share a reading count once.
 */
const trial = tryHands(hands, samples, [...new Set(dictionary.map(({ kana }) => kana))]);

const shareOf = ({ accepted, of }: Tally): number => accepted / of;
for (const [name, tally] of Object.entries({
  'right words': trial.right,
  'right words, by the free reading alone': trial.freeReading,
  'right words in two rows': trial.twoRows,
  'words with one wrong kana': trial.oneWrongKana,
  'words with a missing ゛ or ゜': trial.missingMark,
})) {
  console.log(`accepted: ${(100 * shareOf(tally)).toFixed(1).padStart(5)} % of ${tally.of} ${name}`);
}

// Two of the five shares decide; the others are just printed. The check has to come before the
// write, as throwing here keeps the old table.
if (shareOf(trial.right) < LEAST_RIGHT || shareOf(trial.oneWrongKana) > MOST_WRONG)
  throw new Error('The recogniser is not good enough: its table stays as it was');
writeFileSync(SHAPE_TABLE_FILE, `${JSON.stringify(tableOf(samples))}\n`);
