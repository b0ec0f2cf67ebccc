import { createAudio } from '../platform/browser/audio';
import { blobOf, keep, register } from '../platform/browser/fileStore';
import { createRecorder } from '../platform/browser/recorder';
import type { AudioContext, AudioEvents, RecorderEvents } from '../platform/platform';
import { toneWav } from './tone';

/** The phone's sound and recorder without an app, for the roads that prove them. */

const audioEvents = [
  'canplay',
  'play',
  'pause',
  'stop',
  'ended',
  'seeked',
  'error',
] as const satisfies (keyof AudioEvents)[];
const recorderEvents = ['start', 'stop', 'error'] as const satisfies (keyof RecorderEvents)[];

const recorder = createRecorder();
const heard: { event: string; payload: unknown }[] = [];
for (const event of recorderEvents) recorder.on(event, (payload) => heard.push({ event, payload }));

function openAudio(src: string): { audio: AudioContext; events: string[] } {
  const audio = createAudio();
  const events: string[] = [];
  for (const event of audioEvents) audio.on(event, () => events.push(event));
  audio.src = src;
  return { audio, events };
}

async function until(condition: () => boolean): Promise<void> {
  const deadline = performance.now() + 8000;
  while (!condition()) {
    if (performance.now() > deadline) throw new Error(`Waited in vain for ${condition}`);
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
}

/** Plays a sound to its end and answers what was heard of it. */
async function playThrough(src: string): Promise<{ events: string[]; duration: number }> {
  const { audio, events } = openAudio(src);
  audio.play();
  await until(() => events.includes('ended') || events.includes('error'));
  // Whatever a browser would say after the end.
  await new Promise((resolve) => setTimeout(resolve, 100));
  return { events, duration: audio.duration };
}

/** The loudest sample of a sound, 0 to 1. */
async function loudness(path: string): Promise<number> {
  const sound = await (await blobOf(path)).arrayBuffer();
  const samples = (await new OfflineAudioContext(1, 1, 16_000).decodeAudioData(sound)).getChannelData(0);
  return samples.reduce((loudest, sample) => Math.max(loudest, Math.abs(sample)), 0);
}

const tone = (seconds: number): string => register(new Blob([toneWav(seconds)], { type: 'audio/wav' }), 'tone.wav');

/** Played by the page itself: what a test calls counts as the learner's tap. */
const untouched = location.hash === '#untouched' ? playThrough(tone(0.5)) : undefined;

const phone = {
  untouched,
  recorder,
  heard,
  openAudio,
  playThrough,
  loudness,
  until,
  tone,
  keep,
  blobOf,
};
type Phone = typeof phone;
declare global {
  var phone: Phone;
}
globalThis.phone = phone;
