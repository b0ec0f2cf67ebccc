import { spawnSync } from 'node:child_process';

/** Programs that make content. An install needs none of them, so whoever only edits a text may lack them. */
type Program = 'open_jtalk' | 'hts_engine' | 'lame' | 'cc' | 'ffmpeg';

export const hasProgram = (name: Program): boolean => spawnSync(name, { stdio: 'ignore' }).error === undefined;

/** Ends a command that can't do its work, with a line that says what is missing. */
export function needPrograms(...names: Program[]): void {
  const missing = names.filter((name) => !hasProgram(name));
  if (missing.length === 0) return;
  console.error(`Not installed: ${missing.join(', ')}. The end of content/README.md names the packages.`);
  process.exit(1);
}
