import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { digestScript, type LineTime, record, type Script } from '../speech/recording';

export interface Timeline {
  durationMs: number;
  times: LineTime[];
}

/** Makes the sound of a script. With `keep` off only its times are wanted, and `file` is empty. */
export type Recorder = (key: string, script: Script, keep: boolean) => Promise<Timeline & { file: string }>;

const TIMELINES = 'timelines.json';

/** A folder of sounds, each named after its script: only what has changed is spoken again. */
export class Recordings {
  readonly #known: Record<string, Timeline>;
  readonly #used: Record<string, Timeline> = {};

  constructor(private readonly folder: string) {
    mkdirSync(folder, { recursive: true });
    const file = join(folder, TIMELINES);
    this.#known = existsSync(file) ? (JSON.parse(readFileSync(file, 'utf8')) as Record<string, Timeline>) : {};
  }

  record: Recorder = async (key, script, keep) => {
    const name = `${key}-${digestScript(script)}.mp3`;
    const path = join(this.folder, name);
    let timeline = this.#known[name];
    if (!timeline || (keep && !existsSync(path))) {
      const { mp3, ...made } = await record(script);
      if (keep) writeFileSync(path, mp3);
      timeline = made;
    }
    this.#used[name] = timeline;
    return { ...timeline, file: keep ? name : '' };
  };

  /** Notes the times for the next run, and removes the sounds that nobody has asked for. */
  close(): void {
    const names = Object.keys(this.#used).sort();
    const rows = names.map((name) => `${JSON.stringify(name)}:${JSON.stringify(this.#used[name])}`);
    writeFileSync(join(this.folder, TIMELINES), `{\n${rows.join(',\n')}\n}\n`);
    for (const name of readdirSync(this.folder)) {
      if (name.endsWith('.mp3') && !names.includes(name)) rmSync(join(this.folder, name));
    }
  }
}
