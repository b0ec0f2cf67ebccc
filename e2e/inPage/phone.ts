import { type Component, createApp, h, shallowReactive, type VNode, withDirectives } from 'vue';
import '../../app/styles.css';
import { createAudio } from '../../platform/browser/audio';
import { blobOf, keep, register } from '../../platform/browser/fileStore';
import { createRecorder } from '../../platform/browser/recorder';
import type { AudioContext, AudioEvents, RecorderEvents } from '../../platform/platform';
import { points, type PointsEvent } from '../../platform/view/pointer';
import RichText from '../../platform/view/RichText.vue';
import ScrollArea from '../../platform/view/ScrollArea.vue';
import Swiper from '../../platform/view/Swiper.vue';
import { listenTo } from './hearing';
import { toneWav } from '../kit/tone';

/** The phone's sound, recorder and views without an app, for the roads that prove them. */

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
  const deadline = performance.now() + 60_000;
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

const tone = (seconds: number): string => register(new Blob([toneWav(seconds)], { type: 'audio/wav' }), 'tone.wav');

const views: Record<string, Component> = { RichText, ScrollArea, Swiper };

/** What the drawn view told. */
const told: unknown[][] = [];

function show(render: () => VNode): void {
  told.length = 0;
  const root = document.createElement('main');
  root.style.height = '500px';
  document.body.replaceChildren(root);
  createApp({ render }).mount(root);
}

/** Draws a view with buttons in it, and answers its properties, which may be changed. */
function draw(name: string, initial: Record<string, unknown>, buttons: string[] = []): Record<string, unknown> {
  const props = shallowReactive(initial);
  const listeners = {
    onChange: (index: unknown) => told.push(['change', index]),
    onImageTap: (image: unknown) => told.push(['imageTap', image]),
    onLinkTap: (href: unknown) => told.push(['linkTap', href]),
  };
  const button = (text: string) =>
    h('button', { style: 'display: block; height: 400px', onClick: () => told.push(['tap', text]) }, text);
  show(() => h(views[name] as Component, { ...props, ...listeners }, () => buttons.map(button)));
  return props;
}

/** Draws an area that follows fingers and the mouse, with a button in it. */
function drawPoints(): void {
  const tell =
    (event: string) =>
    ({ changedTouches }: PointsEvent) =>
      told.push([event, ...changedTouches.map(({ x }) => Math.round(x))]);
  const listeners = { start: tell('start'), move: tell('move'), end: tell('end'), cancel: tell('cancel') };
  const button = () => h('button', { onClick: () => told.push(['tap']) }, '按钮');
  show(() => withDirectives(h('div', { style: 'width: 200px; height: 200px' }, button()), [[points, listeners]]));
}

/** Played by the page itself: what a test calls counts as the learner's tap. */
const untouched = location.hash === '#untouched' ? playThrough(tone(0.5)) : undefined;

const phone = {
  draw,
  drawPoints,
  told,
  untouched,
  recorder,
  heard,
  openAudio,
  playThrough,
  listenTo,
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
