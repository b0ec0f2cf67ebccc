import { execFile } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { encode } from 'fast-png';
import { encodePng } from '../../icons/png';
import { render } from '../../icons/render';
import { digestScript, type LineTime, record, type Recording, type Script } from '../../speech/recording';
import type { Film } from './frames';

const run = promisify(execFile);

const FRAMES_A_SECOND = 10;
const FRAME_MS = 1000 / FRAMES_A_SECOND;
/** A mouth stays open, or shut, for this many frames. */
const MOUTH_FRAMES = 2;
/** The picture turns to a line this long before it is said: whoever jumps to the line sees its shot. */
const CUT_AHEAD_MS = 300;

/** H.264 and AAC, which every browser plays; a key frame every two seconds and the index first, so that a seek is quick. */
const ENCODING =
  `-r ${FRAMES_A_SECOND} -c:v libx264 -preset slow -tune animation -crf 27 -pix_fmt yuv420p -g ${2 * FRAMES_A_SECOND} -c:a aac -b:a 40k -movflags +faststart -map_metadata -1`.split(
    ' ',
  );

export const digestFilm = (film: Film, script: Script): string =>
  createHash('sha256')
    .update(JSON.stringify([film, digestScript(script), ENCODING]))
    .digest('hex')
    .slice(0, 10);

function drawingAt(timeMs: number, film: Film, times: LineTime[]): string {
  const at = Math.max(
    0,
    times.findLastIndex(({ startMs }) => startMs - CUT_AHEAD_MS <= timeMs),
  );
  const [{ startMs, endMs }, { waiting, open, shut }] = [times[at]!, film.lines[at]!];
  if (timeMs < startMs || timeMs >= endMs) return waiting;
  return Math.floor((timeMs - startMs) / FRAME_MS / MOUTH_FRAMES) % 2 === 0 ? open : shut;
}

/** Speaks the script, draws the frames to its times, and writes the film and its cover. */
export async function shootFilm(
  film: Film,
  script: Script,
  path: string,
  coverPath: string,
): Promise<Omit<Recording, 'mp3'>> {
  const { mp3, times, durationMs: soundMs } = await record(script);
  const { width, height } = film;
  const frameCount = Math.ceil(soundMs / FRAME_MS);
  const folder = mkdtempSync(join(tmpdir(), 'varnelo-film-'));
  try {
    const pictures = new Map<string, Uint8Array>();
    for (let frame = 0; frame < frameCount; frame += 1) {
      const drawing = drawingAt(frame * FRAME_MS, film, times);
      const picture = pictures.get(drawing) ?? encode(render(drawing, [0, 0, width, height], width, height));
      pictures.set(drawing, picture);
      writeFileSync(join(folder, `${frame}.png`), picture);
    }
    writeFileSync(join(folder, 'sound.mp3'), mp3);
    const inputs = [
      '-framerate',
      String(FRAMES_A_SECOND),
      '-i',
      join(folder, '%d.png'),
      '-i',
      join(folder, 'sound.mp3'),
    ];
    await run('ffmpeg', ['-y', '-loglevel', 'error', ...inputs, ...ENCODING, path]);
  } finally {
    rmSync(folder, { recursive: true });
  }
  writeFileSync(coverPath, encodePng(render(film.cover, [0, 0, width, height], width, height)));
  return { durationMs: frameCount * FRAME_MS, times };
}
