import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { projectFolder } from '../settings';
import { FEATURE_COUNT } from './features';

/** What `npm run handwriting` writes. Its numbers are whole: features in units of `1 / FEATURE_UNITS`. */
export interface ShapeTable {
  /** The mean features of each kana. */
  means: Record<string, number[]>;
  /** How features vary together within one kana, pooled over all: the lower triangle of the matrix, row by row. */
  scatter: number[][];
}

export const FEATURE_UNITS = 4000;

export const SHAPE_TABLE_FILE = join(projectFolder, 'content/handwriting/shapes.json');

/** Measures distances between shapes so that the ways in which hands differ count little, and those in which kana differ much. */
export class Shapes {
  readonly kana: string[];
  readonly #root: Float64Array[];
  readonly #means: Float64Array[];

  constructor({ means, scatter }: ShapeTable) {
    this.kana = Object.keys(means);
    this.#root = choleskyRoot(scatter);
    this.#means = Object.values(means).map((mean) => this.#whitened(Float64Array.from(mean)));
  }

  /** Squared, in the order of `kana`. */
  distances(features: Float64Array): number[] {
    const shape = this.#whitened(features.map((value) => value * FEATURE_UNITS));
    return this.#means.map((mean) => {
      let sum = 0;
      for (let at = 0; at < FEATURE_COUNT; at += 1) {
        const difference = shape[at]! - mean[at]!;
        sum += difference * difference;
      }
      return sum;
    });
  }

  #whitened(features: Float64Array): Float64Array {
    const result = new Float64Array(FEATURE_COUNT);
    this.#root.forEach((row, at) => (result[at] = (features[at]! - dot(row, result, at)) / row[at]!));
    return result;
  }
}

function dot(one: Float64Array, other: Float64Array, length: number): number {
  let sum = 0;
  for (let at = 0; at < length; at += 1) sum += one[at]! * other[at]!;
  return sum;
}

/** The lower triangle that gives the matrix when it is multiplied by its own transpose. */
function choleskyRoot(matrix: readonly number[][]): Float64Array[] {
  const root: Float64Array[] = [];
  for (const values of matrix) {
    const row = new Float64Array(values.length);
    root.forEach((above, at) => (row[at] = (values[at]! - dot(row, above, at)) / above[at]!));
    row[root.length] = Math.sqrt(values[root.length]! - dot(row, row, root.length));
    root.push(row);
  }
  return root;
}

let shipped: Shapes | undefined;

/** Read when the first word is drawn. */
export const shippedShapes = (): Shapes =>
  (shipped ??= new Shapes(JSON.parse(readFileSync(SHAPE_TABLE_FILE, 'utf8')) as ShapeTable));
