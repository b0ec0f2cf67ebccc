import { randomUUID } from 'node:crypto';
import { mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { readJtalkSettings } from '../../server/speech/openJtalk';
import { runOpenJtalk } from '../speech/openJtalk';
import { runPool } from '../pool';
import { needPrograms } from '../programs';

/** One word as Open JTalk's text analysis cuts and reads it. */
export interface Token {
  surface: string;
  /** 品詞 and its first subdivision. */
  pos: string;
  detail: string;
  /** 活用型, such as 一段 or 特殊・タ. */
  inflection: string;
  lemma: string;
  /** Reading in katakana as it is written, and as it sounds. */
  reading: string;
  sound: string;
  /** Beat after which the pitch falls; 0 for none. */
  accent: number;
  morae: number;
  /** True when the word joins the accent phrase of the one before. */
  joined: boolean;
  /** Set where the reading was put right afterwards. */
  corrected?: true;
}

export type Analyse = (text: string) => Token[];

export const ANALYSIS_CACHE = 'node_modules/.cache/varnelo/analysis.json';

const jtalk = readJtalkSettings();

/**
 * Analyses all texts and answers from memory afterwards. What was analysed once is kept in a cache file:
 * the analyser takes a tenth of a second for each text and there are thousands.
 */
export async function createAnalyser(texts: string[], cacheFile: string): Promise<Analyse> {
  const known = readCache(cacheFile);
  const missing = [...new Set(texts)].filter((text) => known[text] === undefined);
  if (missing.length > 0) {
    needPrograms('open_jtalk');
    process.stderr.write(`analysing ${missing.length} texts\n`);
    const folder = mkdtempSync(join(tmpdir(), 'varnelo-analysis-'));
    try {
      await runPool(missing, async (text) => {
        // A line cut from a file keeps all of it in memory, and of thousands there is no room. A copy doesn't.
        known[text] = structuredClone((await traceText(text, folder)).words);
      });
    } finally {
      rmSync(folder, { recursive: true });
    }
    // Another run may have written meanwhile: its lines are kept.
    const merged = { ...readCache(cacheFile), ...known };
    mkdirSync(dirname(cacheFile), { recursive: true });
    const fresh = `${cacheFile}.${process.pid}`;
    writeFileSync(fresh, JSON.stringify(merged));
    renameSync(fresh, cacheFile);
  }
  return (text) => (known[text] ?? []).map(readToken);
}

function readCache(file: string): Record<string, string[]> {
  try {
    return JSON.parse(readFileSync(file, 'utf8')) as Record<string, string[]>;
  } catch {
    return {};
  }
}

export interface Trace {
  words: string[];
  /** One for each sound, as the speech engine reads them. */
  labels: string[];
}

/** There is no way to analyse without synthesising: a high rate makes the speech short and quick. */
export async function traceText(text: string, folder: string): Promise<Trace> {
  const file = join(folder, randomUUID());
  await runOpenJtalk(jtalk, text, { trace: file, rate: 10 });
  const [analysis = '', labels = ''] = readFileSync(file, 'utf8').split(/\[Output label\]|\[Global parameter\]/);
  rmSync(file);
  return { words: analysis.split('\n').filter((line) => line.includes(',')), labels: labels.trim().split('\n') };
}

export function readToken(line: string): Token {
  const fields = line.split(',');
  const field = (index: number): string => fields[index] ?? '';
  const [fall = 0, morae = 0] = field(10).split('/').map(Number);
  return {
    surface: field(0),
    pos: field(1),
    detail: field(2),
    inflection: field(5),
    lemma: field(7),
    reading: field(8),
    sound: field(9).replaceAll('’', ''),
    accent: fall,
    morae,
    joined: field(12) === '1',
  };
}
