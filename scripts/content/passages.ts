import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { CompiledPaper } from '../../contract/exam/paper';
import type { Analyse } from './analyser';
import type { Lexicon } from './lexicon';
import { lacksEntry, readWords } from './sentence';

const PAPERS = 'content/compiled/papers';

/** The sentences of the reading sections of the N2 and N1 papers, as they were last compiled. */
export function readPassages(): string[] {
  return readdirSync(PAPERS)
    .filter((name) => /^n[12]-/.test(name))
    .map((name) => join(PAPERS, name, 'paper.json'))
    .filter((file) => existsSync(file))
    .flatMap((file) => (JSON.parse(readFileSync(file, 'utf8')) as CompiledPaper).sections)
    .filter(({ code }) => code === 'reading')
    .flatMap(({ sets }) => sets.flatMap(({ passage }) => passage.sentences.map(({ jp_text }) => jp_text)));
}

interface Coverage {
  /** Content words, counted each time that they stand; names and numbers are none. */
  words: number;
  /** Those of them without an entry. */
  missing: string[];
  /** Sentences in which the analysis loses its place: their words are not counted. */
  unread: number;
}

/** How much of some sentences a learner can look up. */
export function measureCoverage(sentences: string[], analyse: Analyse, lexicon: Lexicon): Coverage {
  const read = sentences.map((text) => readWords({ text, readings: [], keys: [] }, analyse(text), lexicon));
  const words = read
    .filter((sentence) => typeof sentence !== 'string')
    .flat()
    .filter(({ text, proper }) => !proper && !/^[\d０-９〇一二三四五六七八九十百千万]+$/.test(text));
  const missing = words.filter(lacksEntry).map(({ lemma }) => lemma);
  return {
    words: words.filter(({ entry }) => entry !== null).length + missing.length,
    missing,
    unread: read.filter((sentence) => typeof sentence === 'string').length,
  };
}
