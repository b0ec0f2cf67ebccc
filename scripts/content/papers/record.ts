import { toHiragana, toKatakana } from '../../../contract/japanese/kana';
import { runPool } from '../../pool';
import { needPrograms } from '../../programs';
import { record, type Script } from '../../speech/recording';
import { ANALYSIS_CACHE, type Analyse, createAnalyser, type Token } from '../analyser';
import { soundOfTokens } from '../sentence/sound';
import { buildPapers, compileBank } from './build';
import { plainOf, withReadingsAs } from './marks';

/** `npm run recordings [-- NAME…]`: speaks the listening scripts that have no recording yet, and compiles their papers. */

/** Much of an exam's sound is silence, which costs as much as speech at a constant rate. */
const KILOBITS_A_SECOND = 24;

/**
 * The ways to give a line to the synthesiser, best first. Kanji carry accent and phrasing. Katakana is read as it stands, while hiragana may be
 * taken for particles; but behind katakana は may be taken for the beginning of a word: カタはいません.
 */
const formsOf = (marked: string): string[] => [
  plainOf(marked),
  ...[toKatakana, toHiragana].map((spell) => plainOf(withReadingsAs(marked, spell))),
];

const hasParticle = ({ pos, surface }: Token): boolean => pos === '助詞' && /[はへ]$/.test(surface);

/** A line is spoken in the first form that is read as its writer stated, with as many particles は and へ as in its plain form. */
function spokenForm(script: Script, analyse: Analyse): Script {
  const lines = script.lines.map((line) => {
    const [written = '', ...stated] = formsOf(line.text);
    const particles = analyse(written).filter(hasParticle).length;
    const sound = stated.find((form) => analyse(form).filter(hasParticle).length === particles) ?? stated[0]!;
    const isReadSo = soundOfTokens(analyse(written)) === soundOfTokens(analyse(sound));
    return { ...line, text: isReadSo ? written : sound };
  });
  return { ...script, lines };
}

/** スプーンはいりません is cut into はいりません, which nobody wrote: "要りません" is read rightly. */
function warnOfLostParticles(text: string, tokens: Token[]): void {
  const lost = tokens.find(
    ({ surface, sound }, at) => /^はい/.test(surface) && sound.startsWith('ハ') && tokens[at - 1]?.pos === '名詞',
  );
  if (lost) console.log(`warning: ${lost.surface} is spoken as one word in "${text}"`);
}

const only = process.argv.slice(2);
const builds = compileBank().filter(({ file }) => only.length === 0 || only.some((name) => file.includes(name)));
const missing = builds.flatMap(({ recordings }) => recordings.missing().map((script) => ({ recordings, script })));
if (missing.length > 0) needPrograms('open_jtalk', 'lame');
const analyse = await createAnalyser(
  missing.flatMap(({ script }) => script.lines.flatMap(({ text }) => formsOf(text))),
  ANALYSIS_CACHE,
);
await runPool(missing, async ({ recordings, script }) => {
  const spoken = spokenForm(script, analyse);
  for (const { text } of spoken.lines) warnOfLostParticles(text, analyse(text));
  recordings.put(script, await record(spoken, KILOBITS_A_SECOND));
});
for (const { recordings } of builds) recordings.sweep();
console.log(`${missing.length} recordings made`);
if (!(await buildPapers({ checkOnly: false, only }))) process.exitCode = 1;
