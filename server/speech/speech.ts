import { existsSync, readFileSync } from 'node:fs';
import { access, mkdir, readdir, rename, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { isKana } from '../../contract/japanese/kana';
import { clipName, entryText, spokenWord, type SpeechIndex } from '../../contract/speech';
import { Turns } from '../workroom/turns';

/** Writes the speech for a text into a file; rejects where it can't. */
export type Synthesise = (text: string, file: string) => Promise<void>;

interface SpeechOptions {
  /** Clips that ship with the system. */
  clips: string;
  /** Folder for what is spoken on demand. */
  cache: string;
  /** Anybody may have anything spoken, so what was made first makes room: about 2000 words fit in. */
  cacheBytes?: number;
  synthesise: Synthesise;
}

interface SpeechRequest {
  text: string;
  entryId?: number;
  pitch?: string;
}

/** Keeps the text within the one line that the synthesiser reads. */
const MAX_SPOKEN_LENGTH = 300;

const CACHE_BYTES = 200_000_000;

/** To look through thousands of files takes longer than most requests: it is done when so much of the cache is new. */
const NEW_SHARE = 0.1;

const SPEAKERS = 2;
const LONGEST_LINE = 30;

/** Finds or makes the sound of a text. */
export class Speech {
  private readonly index: SpeechIndex;
  private readonly running = new Map<string, Promise<string | null>>();
  private readonly turns = new Turns(SPEAKERS, LONGEST_LINE);
  /** Bytes since the cache was looked through; nobody knows what a server that has ended left there. */
  private added = Infinity;

  constructor(private readonly options: SpeechOptions) {
    const file = join(options.clips, 'index.json');
    this.index = existsSync(file) ? (JSON.parse(readFileSync(file, 'utf8')) as SpeechIndex) : {};
  }

  /** The sound file for a text, or null where it can't be spoken. First comes the network for which least has lately been spoken. */
  async find(request: SpeechRequest, network: string): Promise<string | null> {
    const text = request.text.normalize('NFC').trim();
    for (const spoken of this.shipped(text, request)) {
      const clip = this.clipFile(clipName(spoken));
      if (await exists(clip)) return clip;
    }
    return text.length > MAX_SPOKEN_LENGTH ? null : this.speak(text, network);
  }

  /** The name of the clip that ships for a text, if one does. */
  shippedClip(request: SpeechRequest): string | undefined {
    return this.shipped(request.text, request)
      .map(clipName)
      .find((name) => existsSync(this.clipFile(name)));
  }

  clipFile(name: string): string {
    return join(this.options.clips, `${name}.mp3`);
  }

  /** What may ship for the text, the most exact first. */
  private shipped(text: string, { entryId = 0, pitch = '' }: SpeechRequest): string[] {
    const usual = this.spoken(text);
    const kana = isKana(text) ? text : usual?.split('@')[0];
    const accented = kana !== undefined && pitch !== '' ? spokenWord(kana, pitch) : undefined;
    return [accented, this.spoken(entryText(text, entryId)), usual, text].filter((spoken) => spoken !== undefined);
  }

  /** Texts come from outside: `constructor` is no line of the index. */
  private spoken(text: string): string | undefined {
    return Object.hasOwn(this.index, text) ? this.index[text] : undefined;
  }

  /** Two requests for one text share the work. */
  private speak(text: string, network: string): Promise<string | null> {
    const running = this.running.get(text) ?? this.speakOnce(text, network).finally(() => this.running.delete(text));
    this.running.set(text, running);
    return running;
  }

  private async speakOnce(text: string, network: string): Promise<string | null> {
    const file = join(this.options.cache, `${clipName(text)}.wav`);
    if (await exists(file)) return file;
    return this.turns.take(text, () => this.synthesise(text, file), network).catch(() => null);
  }

  private async synthesise(text: string, file: string): Promise<string> {
    const unfinished = `${file}.part`;
    try {
      await mkdir(dirname(file), { recursive: true });
      await this.options.synthesise(text, unfinished);
      this.added += (await stat(unfinished)).size;
      await rename(unfinished, file);
      const { cache, cacheBytes = CACHE_BYTES } = this.options;
      if (this.added > cacheBytes * NEW_SHARE) {
        this.added = 0;
        await keepNewest(cache, cacheBytes);
      }
      return file;
    } finally {
      await rm(unfinished, { force: true });
    }
  }
}

function exists(file: string): Promise<boolean> {
  return access(file).then(
    () => true,
    () => false,
  );
}

/** Removes the oldest files below a folder until the others take up no more than this. One after the other: requests are answered in between. */
async function keepNewest(folder: string, bytes: number): Promise<void> {
  const files: { path: string; size: number; mtimeMs: number }[] = [];
  for (const entry of await readdir(folder, { recursive: true, withFileTypes: true })) {
    const path = join(entry.parentPath, entry.name);
    // One that is gone by now takes no room.
    const found = entry.isFile() && (await stat(path).catch(() => undefined));
    if (found) files.push({ path, size: found.size, mtimeMs: found.mtimeMs });
  }
  files.sort((one, other) => other.mtimeMs - one.mtimeMs);
  let kept = 0;
  for (const { path, size } of files) {
    kept += size;
    if (kept > bytes) await rm(path, { force: true });
  }
}
