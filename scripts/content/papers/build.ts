import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { ANALYSIS_CACHE } from '../analyser';
import { checkBank, compareReadings } from './bankChecks';
import { type Compilation, compilePaper } from './compile';
import { checkListening } from './listeningChecks';
import { renderPicture } from './pictures';
import { checkWithReaders } from './readerChecks';
import { RecordingShelf } from './recordingShelf';

const SOURCES = 'content/papers';
const COMPILED = 'content/compiled/papers';

interface PaperBuild extends Compilation {
  /** Where its compiled files lie. */
  folder: string;
  ids: Record<string, number>;
  /** By file name. */
  pictures: Map<string, Buffer>;
  recordings: RecordingShelf;
}

/** Compiles every paper in memory, with the checks that need no analyser. */
export function compileBank(): PaperBuild[] {
  const names = readdirSync(SOURCES).filter((name) => name.endsWith('.txt'));
  const builds = names.sort().map((name): PaperBuild => {
    const file = join(SOURCES, name);
    const folder = join(COMPILED, basename(name, '.txt'));
    const idsFile = join(folder, 'ids.json');
    const ids = existsSync(idsFile) ? (JSON.parse(readFileSync(idsFile, 'utf8')) as Record<string, number>) : {};
    const pictures = new Map<string, Buffer>();
    const picture = (drawing: string) => {
      const rendered = renderPicture(join(SOURCES, 'pictures'), drawing, folder);
      if (rendered) pictures.set(rendered.record.file, rendered.png);
      return rendered?.record;
    };
    const recordings = new RecordingShelf(join(SOURCES, 'recordings', basename(folder)));
    const recording = recordings.find.bind(recordings);
    const compilation = compilePaper({ file, text: readFileSync(file, 'utf8'), ids, picture, recording });
    return { ...compilation, folder, ids, pictures, recordings };
  });
  // What a faulty paper would send is not worth reading.
  for (const build of builds.filter(({ findings }) => findings.length === 0)) {
    checkWithReaders(build);
    checkListening(build);
  }
  checkBank(builds);
  return builds;
}

/** A running server looks at these files: it finds each whole or not at all, and the pictures before the paper that names them. */
function write({ folder, paper, ids, pictures }: PaperBuild): void {
  const put = (name: string, content: string | Buffer): void => {
    writeFileSync(join(folder, 'draft'), content);
    renameSync(join(folder, 'draft'), join(folder, name));
  };
  mkdirSync(folder, { recursive: true });
  for (const [name, png] of pictures) put(name, png);
  put('ids.json', `${JSON.stringify(ids, null, 1)}\n`);
  put('paper.json', `${JSON.stringify(paper).replace(/\{"id":\d+,"(?:points|title)"/g, '\n$&')}\n`);
  for (const name of readdirSync(folder)) if (name.endsWith('.png') && !pictures.has(name)) rmSync(join(folder, name));
}

/** The ids of a withdrawn paper stay, for the day it comes back. */
function withdrawOthers(builds: PaperBuild[]): void {
  for (const folder of existsSync(COMPILED) ? readdirSync(COMPILED).map((name) => join(COMPILED, name)) : []) {
    if (builds.some((build) => build.folder === folder)) continue;
    for (const name of readdirSync(folder)) if (name !== 'ids.json') rmSync(join(folder, name));
  }
}

/** Checks the papers whose file names hold one of `only` (all without any), writes those without a fault, and tells whether all were. */
export async function buildPapers({ checkOnly, only }: { checkOnly: boolean; only: string[] }): Promise<boolean> {
  const bank = compileBank();
  const builds = bank.filter(({ file }) => only.length === 0 || only.some((name) => file.includes(name)));
  const sound = builds.filter(({ findings }) => findings.length === 0);
  const findings = [...builds.flatMap((build) => build.findings), ...(await compareReadings(sound, ANALYSIS_CACHE))];
  for (const { file, line, severity, message } of findings) console.log(`${file}:${line} ${severity}: ${message}`);
  console.log(`${builds.length} papers, ${builds.length - sound.length} of them with faults`);

  if (!checkOnly) {
    sound.forEach(write);
    withdrawOthers(bank);
  }
  return sound.length === builds.length;
}
