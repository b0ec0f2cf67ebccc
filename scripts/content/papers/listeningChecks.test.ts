/*
 * Tests that checkListening ties a recording to what is spoken and wants enough sound for a drill,
 * with made-up recordings in a temporary folder.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { listeningPaperText } from '../../../server/exam/testExam';
import { type Compilation, compilePaper } from './compile';
import { checkListening } from './listeningChecks';
import { RecordingShelf } from './recordingShelf';
import { compileTestPaper, madeUpRecording } from './testPaper';

function faultsOf(compilation: Compilation): string[] {
  checkListening(compilation);
  return compilation.findings.map(({ message }) => message);
}

it('refuses the one recording whose script was changed after it was made', () => {
  const folder = mkdtempSync(join(tmpdir(), 'varnelo-recordings-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // By default each compile gets a new shelf, so what it finds must come from the folder and not
  // from the memory of another shelf.
  const compile = (text: string, shelf = new RecordingShelf(folder)) =>
    compilePaper({ file: 'test.txt', text, ids: {}, picture: () => undefined, recording: shelf.find.bind(shelf) });
  const text = listeningPaperText(901);
  const shelf = new RecordingShelf(folder);
  // Compiled only to have the shelf asked for each script, which `missing()` then lists.
  compile(text, shelf);
  for (const script of shelf.missing()) shelf.put(script, { ...madeUpRecording(script), mp3: Buffer.from('sound') });

  // The script holds no translations, so changing one keeps the recording.
  expect(faultsOf(compile(text.replace('场景', '场面')))).toEqual([]);
  // A stated reading is part of the script, so adding one leaves that set without its recording.
  expect(faultsOf(compile(text.replace('場面', '{場面|ばめん}')))).toEqual([expect.stringContaining('an older one')]);
});

it('refuses a section that is too short for a drill', () =>
  expect(faultsOf(compileTestPaper(listeningPaperText(901, { units: 7 })))).toEqual([
    expect.stringContaining('cannot fill a drill'),
  ]));
