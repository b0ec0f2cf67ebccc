import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { needPrograms } from '../programs';
import { digestScript, type LineTime, record, type Script } from '../speech/recording';
import type { Film } from './film/frames';
import { digestFilm, shootFilm } from './film/shoot';

export interface Timeline {
  durationMs: number;
  times: LineTime[];
}

/** Makes the sound of a script. With `keep` off only its times are wanted, and `file` is empty. */
export type Recorder = (key: string, script: Script, keep: boolean) => Promise<Timeline & { file: string }>;

const TIMELINES = 'timelines.json';

/** A folder of sounds and films, each named after its script: only what has changed is spoken again. */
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
      needPrograms('open_jtalk', 'lame');
      const { mp3, ...made } = await record(script);
      if (keep) writeFileSync(path, mp3);
      timeline = made;
    }
    this.#used[name] = timeline;
    return { ...timeline, file: keep ? name : '' };
  };

  film =
    (drawings: Film, cover: string): Recorder =>
    async (key, script) => {
      const name = `${key}-${digestFilm(drawings, script)}.mp4`;
      const [path, coverPath] = [join(this.folder, name), join('public', cover)];
      let timeline = this.#known[name];
      if (!timeline || !existsSync(path) || !existsSync(coverPath)) {
        needPrograms('open_jtalk', 'lame', 'ffmpeg');
        timeline = await shootFilm(drawings, script, path, coverPath);
      }
      this.#used[name] = timeline;
      return { ...timeline, file: name };
    };

  /** Notes the times for the next run, and removes the sounds that nobody has asked for. */
  close(): void {
    const names = Object.keys(this.#used).sort();
    const rows = names.map((name) => `${JSON.stringify(name)}:${JSON.stringify(this.#used[name])}`);
    writeFileSync(join(this.folder, TIMELINES), `{\n${rows.join(',\n')}\n}\n`);
    for (const name of readdirSync(this.folder)) {
      if (/\.mp[34]$/.test(name) && !names.includes(name)) rmSync(join(this.folder, name));
    }
  }
}
