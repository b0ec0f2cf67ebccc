import { toKatakana } from '../../../contract/japanese/kana';
import { runPool } from '../../pool';
import { record, type Script } from '../../speech/recording';
import { ANALYSIS_CACHE, type Analyse, createAnalyser } from '../analyser';
import { soundOfTokens } from '../sentence/sound';
import { buildPapers, compileBank } from './build';
import { plainOf, withReadingsAs } from './marks';

/** `npm run recordings [-- NAME…]`: speaks the listening scripts that have no recording yet, and compiles their papers. */

/** Much of an exam's sound is silence, which costs as much as speech at a constant rate. */
const KILOBITS_A_SECOND = 24;

/** Hiragana would be taken for particles. */
const respelled = (marked: string): string => plainOf(withReadingsAs(marked, toKatakana));

/** Kanji carry accent and phrasing, so a line keeps them wherever the synthesiser reads them as their writer stated. */
function spokenForm(script: Script, analyse: Analyse): Script {
  const lines = script.lines.map((line) => {
    const [written, stated] = [plainOf(line.text), respelled(line.text)];
    const isReadSo = soundOfTokens(analyse(written)) === soundOfTokens(analyse(stated));
    return { ...line, text: written === stated || isReadSo ? written : stated };
  });
  return { ...script, lines };
}

const only = process.argv.slice(2);
const builds = compileBank().filter(({ file }) => only.length === 0 || only.some((name) => file.includes(name)));
const missing = builds.flatMap(({ recordings }) => recordings.missing().map((script) => ({ recordings, script })));
const withReadings = missing.flatMap(({ script }) => script.lines).filter(({ text }) => plainOf(text) !== text);
const analyse = await createAnalyser(
  withReadings.flatMap(({ text }) => [plainOf(text), respelled(text)]),
  ANALYSIS_CACHE,
);
await runPool(missing, async ({ recordings, script }) =>
  recordings.put(script, await record(spokenForm(script, analyse), KILOBITS_A_SECOND)),
);
for (const { recordings } of builds) recordings.sweep();
console.log(`${missing.length} recordings made`);
if (!(await buildPapers({ checkOnly: false, only }))) process.exitCode = 1;
