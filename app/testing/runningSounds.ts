import type { FakePhone, FakeSound } from '../../platform/fake/fakePlatform';

/** A part of a file that was played aloud without a break, in seconds of the file. */
interface Heard {
  src: string;
  from: number;
  to: number;
  volume: number;
  /** When it began. */
  atMs: number;
}

const LOAD_MS = 20;
/** As seldom as a browser tells its position. */
const REPORT_MS = 250;

/**
 * Lets the sounds of a phone in memory load, run and end by themselves as time passes. `lengthOf` gives the seconds of a file, and 0 for
 * one that cannot be loaded. Answers with the list of what was heard, which grows.
 */
export function letSoundsRun(phone: FakePhone, lengthOf: (src: string) => number): Heard[] {
  const heard: Heard[] = [];
  const { media } = phone.platform;
  const create = media.createAudio;
  media.createAudio = () => run(create() as FakeSound, lengthOf, heard);
  return heard;
}

function run(sound: FakeSound, lengthOf: (src: string) => number, heard: Heard[]): FakeSound {
  let src = '';
  let timer: ReturnType<typeof setTimeout> | undefined;
  let stretch: Heard | undefined;
  const next = (step: () => void, ms: number): void => {
    clearTimeout(timer);
    timer = setTimeout(() => sound.destroyed || step(), ms);
  };

  function advance(): void {
    if (sound.paused) return;
    const to = Math.min(sound.duration, sound.currentTime + (REPORT_MS / 1000) * sound.playbackRate);
    if (sound.volume > 0 && !stretch) {
      stretch = { src, from: sound.currentTime, to, volume: sound.volume, atMs: Date.now() - REPORT_MS };
      heard.push(stretch);
    }
    if (stretch) stretch.to = to;
    sound.currentTime = to;
    const hasEnded = to === sound.duration;
    if (hasEnded) sound.pause();
    else next(advance, REPORT_MS);
    sound.fire('timeupdate');
    if (hasEnded && sound.currentTime === to) sound.fire('ended');
  }

  function goOn(): void {
    if (!sound.duration) return;
    next(() => {
      next(advance, REPORT_MS);
      if (!sound.paused) sound.fire('play');
      sound.fire('timeupdate');
    }, 0);
  }

  function load(): void {
    sound.duration = lengthOf(src);
    goOn();
    sound.fire(...(sound.duration ? (['canplay'] as const) : (['error', { errCode: 10003, errMsg: '' }] as never)));
  }

  Object.defineProperty(sound, 'src', {
    get: () => src,
    set(url: string) {
      src = url;
      sound.stop();
      sound.duration = 0;
      next(load, LOAD_MS);
    },
  });
  return Object.assign(sound, {
    play() {
      if (sound.duration && sound.currentTime === sound.duration) sound.currentTime = 0;
      sound.paused = false;
      goOn();
    },
    pause() {
      const wasPlaying = !sound.paused && sound.currentTime < sound.duration;
      [sound.paused, stretch] = [true, undefined];
      if (wasPlaying) sound.fire('pause');
    },
    stop() {
      [sound.paused, sound.currentTime, stretch] = [true, 0, undefined];
    },
    seek(seconds: number) {
      [sound.currentTime, stretch] = [seconds, undefined];
      goOn();
    },
  });
}
