/*
 * Runs from top to bottom as one script: it reads the dictionary sources, has their texts
 * analysed, compiles entries and reserve, checks how respelled texts are spoken, builds the
 * wordbooks and prints what was found. Steps along the way append to the one `findings` list, and
 * only when that is complete is it decided whether the compiled files are written. Exam papers and
 * the coverage of the reading passages come last, even after faults, since a fault sets the exit
 * code without ending the process.
 */
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { ANALYSIS_CACHE, createAnalyser } from './analyser';
import { checkCommunity } from './community';
import { compileDictionary, textsToAnalyse } from './compile';
import { comparable, soundOfTokens } from './sentence/sound';
import { makeLevelBooks, parseWordbook, themedEntries } from './wordbooks';
import { parseDictionary, type Finding, type SourceEntry } from './notation';
import { Lexicon } from './lexicon';
import { measureCoverage, readPassages } from './passages';
import { buildPapers } from './papers/build';
import { digestSources, SOURCES_FILE, textFilesIn } from './sources';

const CONTENT = 'content';
const COMPILED = join(CONTENT, 'compiled');

const args = process.argv.slice(2);
const checkOnly = args.includes('--check');
const showAll = args.includes('--all');
/** Findings can be narrowed to the files one is working on. */
const shownFiles = args.filter((arg) => !arg.startsWith('--'));

const findings: Finding[] = [];

function readEntries(files: string[]): SourceEntry[] {
  return files.flatMap((file) => {
    const parsed = parseDictionary(file, readFileSync(file, 'utf8'));
    findings.push(...parsed.findings);
    return parsed.entries;
  });
}

/** Within a level, what a beginner needs first. */
const areas = [
  'expressions',
  'pointing',
  'people',
  'numbers',
  'time',
  'food',
  'verbs',
  'home',
  'places',
  'school',
  'adjectives',
];

/** Easy levels first: n5/… before n4/…. */
function byLevel(left: string, right: string): number {
  // Steps of 100 keep the levels apart, as areas count only from 0 to 11. n5/food.txt ranks 5 and
  // n4/food.txt 105; an area that is not listed gets 11, behind the listed ones, and a path
  // without a level comes to 511, last.
  const rank = (name: string): number => {
    const [, level = 0, area = ''] = /\/n([1-5])\/(.*)\.txt$/.exec(name) ?? [];
    const place = areas.indexOf(area);
    return (5 - Number(level)) * 100 + (place === -1 ? areas.length : place);
  };
  return rank(left) - rank(right) || left.localeCompare(right);
}

function readKanji(): Map<string, string> {
  const file = join(CONTENT, 'kanji.txt');
  if (!existsSync(file)) return new Map();
  const lines = readFileSync(file, 'utf8')
    .split('\n')
    .filter((line) => line.trim() !== '');
  // The character must be the first thing on its line: lines are not trimmed before the cut, so a
  // leading space would become the key. Of two lines for one character the later wins.
  return new Map(lines.map((line) => [line.slice(0, 1), line.slice(1).trim()]));
}

/**
 * A missing file yields the fallback, but one that holds no valid JSON throws. The cast checks
 * nothing about the shape of what was read.
 */
function readJson<Value>(file: string, fallback: Value): Value {
  return existsSync(file) ? (JSON.parse(readFileSync(file, 'utf8')) as Value) : fallback;
}

/** One record a line: quick to compare, and the server takes the dictionary in line by line. */
function writeRecords(name: string, records: unknown[]): void {
  writeFileSync(join(COMPILED, name), `[\n${records.map((record) => JSON.stringify(record)).join(',\n')}\n]\n`);
}

/**
 * The order of files becomes the order of entries, and Lexicon falls back on the first entry under
 * a headword, so the easier word wins there.
 */
const dictionaryFiles = textFilesIn(join(CONTENT, 'dictionary')).sort(byLevel);
const isReserve = (file: string): boolean => file.endsWith('reserve.txt');
const entries = readEntries(dictionaryFiles.filter((file) => !isReserve(file)));
const reserve = readEntries(dictionaryFiles.filter(isReserve));
const analyse = await createAnalyser(textsToAnalyse([...entries, ...reserve]), ANALYSIS_CACHE);
/**
 * Both compilations get this same object, and it is written back to ids.json at the end.
 */
const ids = readJson<Record<string, number>>(join(COMPILED, 'ids.json'), {});
const kanji = readKanji();
const dictionary = compileDictionary({ entries, analyse, ids, kanji });
const reserveResult = compileDictionary({ entries: reserve, analyse, ids, kanji, vocabulary: entries });
findings.push(...dictionary.findings, ...reserveResult.findings);

const respelled = [...dictionary.respelled, ...reserveResult.respelled];
/**
 * This needs a second analyser because the spoken texts come out of the compilation and could not
 * be in the first batch.
 */
const analyseSpoken = await createAnalyser(
  respelled.map(({ spoken }) => spoken),
  ANALYSIS_CACHE,
);
for (const { spoken, sound, place } of respelled) {
  const heard = soundOfTokens(analyseSpoken(spoken));
  if (heard !== comparable(sound)) {
    findings.push({ severity: 'warning', ...place, message: `is spoken as ${heard}, not ${sound}: "${spoken}"` });
  }
}

const themed = themedEntries(entries, dictionary.entries);
const wordbooks = makeLevelBooks(themed);
for (const file of textFilesIn(join(CONTENT, 'wordbooks'))) {
  const parsed = parseWordbook(file, readFileSync(file, 'utf8'), dictionary.entries, themed);
  wordbooks.push(parsed.book);
  findings.push(...parsed.findings);
}

findings.push(...checkCommunity());

/**
 * Part of a path is enough: n5/food picks content/dictionary/n5/food.txt.
 */
const isShown = (place: string): boolean => shownFiles.length === 0 || shownFiles.some((file) => place.includes(file));
const shown = findings.filter((finding) => isShown(finding.file));
for (const { severity, file, line, message } of shown) {
  if (severity === 'fault' || showAll) console.log(`${file}:${line} ${severity}: ${message}`);
}
const unknown = [...dictionary.unknownWords].filter(([, places]) => places.some(isShown));
if (unknown.length > 0) {
  console.log('\nWords in examples without an entry (a common one should get one):');
  for (const [word, places] of unknown)
    console.log(`  ${word}  ${places.slice(0, 3).join(' ')}${places.length > 3 ? ' …' : ''}`);
}
/**
 * Faults are counted over all findings, not just the shown ones, so narrowing the output to one
 * file does not let faults elsewhere through to the compiled files. Warnings are counted among the
 * shown.
 */
const faults = findings.filter((finding) => finding.severity === 'fault').length;
const warnings = shown.length - shown.filter((finding) => finding.severity === 'fault').length;
console.log(
  `\n${dictionary.entries.length} entries, ${faults} faults, ${unknown.length} words without an entry, ${warnings} warnings${showAll ? '' : ' (--all shows them)'}`,
);

if (faults > 0) process.exitCode = 1;
// --check wins over --force. With --force the files are written despite faults, but the exit code
// stays 1.
if (!checkOnly && (faults === 0 || args.includes('--force'))) {
  mkdirSync(COMPILED, { recursive: true });
  writeRecords('dictionary.json', dictionary.entries);
  writeRecords('reserve.json', reserveResult.entries);
  writeRecords('wordbooks.json', wordbooks);
  writeFileSync(
    join(COMPILED, 'spoken.json'),
    `${JSON.stringify(Object.fromEntries(respelled.map(({ text, spoken }) => [text, spoken])), null, 1)}\n`,
  );
  writeFileSync(join(COMPILED, 'ids.json'), `${JSON.stringify(ids, null, 1)}\n`);
  // The digest comes after the compiled files, so that a write that throws before it leaves the
  // old digest standing.
  writeFileSync(SOURCES_FILE, `${JSON.stringify({ digest: digestSources() })}\n`);
}

if (!(await buildPapers({ checkOnly, only: shownFiles }))) process.exitCode = 1;

const passages = readPassages();
/**
 * Only the main entries count here: a word that stands in the reserve alone is still missing.
 */
const { words, missing, unread } = measureCoverage(
  passages,
  await createAnalyser(passages, ANALYSIS_CACHE),
  new Lexicon(entries),
);
/**
 * Both numbers count occurrences: 37 missing out of 1000 words give 96.3.
 */
const share = (100 * (1 - missing.length / words)).toFixed(1);
console.log(
  `${share} % of the ${words} content words in the N2 and N1 reading passages have an entry (${unread} of ${passages.length} sentences could not be read)`,
);
if (showAll) console.log(`Without one: ${[...new Set(missing)].join(' ')}`);
