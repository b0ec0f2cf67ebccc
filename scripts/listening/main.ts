/*
 * Compiles the listening texts against the dictionary, in two passes over the same blocks. The
 * first uses pretended times and costs no speech; the second records, and runs only if nothing was
 * wrong and `--check` is absent. Parser, passes and the check of readings share `faults`, and one
 * entry there keeps the results from being written. They also share `ids`, which grows in memory
 * and is saved at the end.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { textFilesIn } from '../content/sources';
import type { CompiledEntry } from '../../contract/content';
import type { CompiledListening, ListenWord } from '../../contract/listening';
import { ANALYSIS_CACHE, createAnalyser } from '../content/analyser';
import { Lexicon } from '../content/lexicon';
import { entryName, parseDictionary } from '../content/notation';
import { comparable, particleSound, soundOfTokens } from '../content/sentence/sound';
import { compileListening } from './compile';
import type { Ids } from './ids';
import type { Workshop } from './material';
import { parseBlocks } from './notation';
import { type Recorder, Recordings } from './recordings';
import { COMPILED_FILE, digestListening, listeningFiles, MEDIA } from './sources';

const IDS_FILE = 'content/compiled/listening-ids.json';

const faults: string[] = [];
/**
 * Notes the fault and lets the work go on, so that one run can report many. Callers must carry on
 * with a usable value.
 */
const complain = (place: string, message: string): void => void faults.push(`${place} ${message}`);
const readText = (file: string): string => readFileSync(file, 'utf8');

/** The entries as people wrote them, with the numbers and meanings that `npm run content` gave them. */
function readDictionary(): Pick<Workshop, 'lexicon' | 'idOf' | 'entry'> {
  const compiled = JSON.parse(readText('content/compiled/dictionary.json')) as CompiledEntry[];
  const ids = new Map(compiled.map(({ headword, kana, id }) => [entryName(headword, kana), id]));
  const byId = new Map(compiled.map((entry) => [entry.id, entry]));
  const idOf: Workshop['idOf'] = ({ headword, kana }) => ids.get(entryName(headword, kana)) ?? 0;
  // `idOf` gives 0 for a word that the compiled dictionary lacks, and the filter takes 0 as false,
  // so such words are dropped here.
  const written = textFilesIn('content/dictionary')
    .flatMap((file) => parseDictionary(file, readText(file)).entries)
    .filter(idOf);
  // Among words that sound alike the first is taken, which should be the one that a beginner knows.
  const level = ({ parts }: (typeof written)[number]): number => parts[0]!.level;
  // Higher level numbers come first; words of the same level keep the order of their files.
  const lexicon = new Lexicon(written.sort((one, other) => level(other) - level(one)));
  return { lexicon, idOf, entry: (id) => byId.get(id) };
}

/** Times for a look at the texts alone, before anything is spoken. */
const pretend: Recorder = async (_key, { lines }) => ({
  file: '',
  durationMs: Infinity,
  times: lines.map((_, at) => ({ startMs: at * 10_000, endMs: at * 10_000 })),
});

const allLines = ({ dialogues, articles, videos }: CompiledListening) =>
  [...dialogues, ...articles, ...videos].flatMap(({ lines }) => lines);

/** A reading that was put right in the text may be misread again in kana. */
async function checkSpoken(compiled: CompiledListening): Promise<void> {
  const respelled = allLines(compiled).filter(({ jp, spoken }) => spoken && spoken !== jp);
  const soundOf = ({ text, furi, type }: ListenWord): string =>
    particleSound(type === 'particle' ? '助詞' : '', furi || text);
  const texts = respelled.map(({ spoken }) => spoken);
  const analyse = await createAnalyser(texts, ANALYSIS_CACHE);
  for (const { spoken, words } of respelled) {
    const heard = soundOfTokens(analyse(spoken));
    // Both sides are compared as one string for the line, so it does not matter where the analyser
    // cuts the kana into words.
    if (heard !== comparable(words.map(soundOf).join(''))) complain(`"${spoken}"`, `is spoken as ${heard}`);
  }
}

/** One record a line: quick to read and to compare. */
function writeCompiled(compiled: CompiledListening): void {
  // The brackets are put together by hand to get the line breaks, and the result must still parse
  // as JSON; an empty list does, too.
  const lists = Object.entries(compiled).map(
    ([name, list]: [string, unknown[]]) => `"${name}":[\n${list.map((one) => JSON.stringify(one)).join(',\n')}\n]`,
  );
  writeFileSync(COMPILED_FILE, `{"digest":"${digestListening()}",\n${lists.join(',\n')}}\n`);
}

const blocks = listeningFiles().flatMap((file) => parseBlocks(file, readText(file), complain));
const texts = blocks.flatMap(({ lines }) => lines.map(({ text }) => text));
/**
 * Without the file, numbering starts again at 1.
 */
const ids = existsSync(IDS_FILE) ? (JSON.parse(readText(IDS_FILE)) as Ids) : {};
const workshop = { ...readDictionary(), analyse: await createAnalyser(texts, ANALYSIS_CACHE), ids, complain };

/**
 * Pretended lines stand ten seconds apart in an endless sound, so `checkTimes` finds nothing to
 * complain of. New lines get their numbers already here, and the second pass finds them known.
 */
const draft = await compileListening(blocks, { ...workshop, record: pretend, film: () => pretend });
await checkSpoken(draft);
if (process.argv.includes('--readings')) {
  for (const { words } of allLines(draft)) {
    console.log(words.map(({ text, furi }) => (furi ? `${text}(${furi})` : text)).join(' '));
  }
}
if (faults.length === 0 && !process.argv.includes('--check')) {
  const recordings = new Recordings(MEDIA);
  const compiled = await compileListening(blocks, { ...workshop, record: recordings.record, film: recordings.film });
  // Counted again, because real times can bring faults that the draft could not show, such as a
  // line too close to the next. Then neither the compiled file nor the new numbers reach the disk.
  if (faults.length === 0) {
    recordings.close();
    writeCompiled(compiled);
    writeFileSync(IDS_FILE, `${JSON.stringify(ids, null, 1)}\n`);
  }
}
for (const fault of faults) console.log(fault);
console.log(
  `${draft.dialogues.length} dialogues, ${draft.articles.length} articles, ${draft.videos.length} videos, ${faults.length} faults`,
);
// Sets the code without ending the process, so that the output above is still written out.
if (faults.length > 0) process.exitCode = 1;
