import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { sha256 } from '../../../server/sha256';
import { digestScript, type LineTime, type Recording, type Script } from '../../speech/recording';

const TIMES = 'times.json';

export interface RecordedScript {
  file: string;
  sha256: string;
  durationMs: number;
  /** One for each line of the script. */
  times: LineTime[];
}

const fileOf = (script: Script): string => `${digestScript(script)}.mp3`;

/** The recordings of one paper. A file is named after its script, so a script that was changed finds none. */
export class RecordingShelf {
  /** By file name: every script that was asked for. */
  readonly #wanted = new Map<string, Script>();
  readonly #made = new Map<string, RecordedScript>();

  constructor(private readonly folder: string) {
    const times = join(folder, TIMES);
    const listed = existsSync(times) ? (JSON.parse(readFileSync(times, 'utf8')) as RecordedScript[]) : [];
    for (const made of listed) if (existsSync(join(folder, made.file))) this.#made.set(made.file, made);
  }

  find(script: Script): RecordedScript | undefined {
    this.#wanted.set(fileOf(script), script);
    return this.#made.get(fileOf(script));
  }

  /** Of those that were asked for. */
  missing(): Script[] {
    return [...this.#wanted].flatMap(([file, script]) => (this.#made.has(file) ? [] : script));
  }

  put(script: Script, { mp3, durationMs, times }: Recording): void {
    const file = fileOf(script);
    mkdirSync(this.folder, { recursive: true });
    // A server may have linked the old file among its uploads: that one must stay as it is.
    rmSync(join(this.folder, file), { force: true });
    writeFileSync(join(this.folder, file), mp3);
    this.#made.set(file, { file, sha256: sha256(mp3), durationMs, times });
    this.#writeTimes();
  }

  /** Removes what no script asked for. */
  sweep(): void {
    if (!existsSync(this.folder)) return;
    for (const name of readdirSync(this.folder)) if (!this.#wanted.has(name)) rmSync(join(this.folder, name));
    this.#writeTimes();
  }

  #writeTimes(): void {
    const rows = [...this.#wanted.keys()].flatMap((file) => this.#made.get(file) ?? []);
    writeFileSync(join(this.folder, TIMES), `[\n${rows.map((row) => JSON.stringify(row)).join(',\n')}\n]\n`);
  }
}
