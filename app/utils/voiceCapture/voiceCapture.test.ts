/*
 * Plays whole takes through a voice capture on a fake phone with a fake clock. The first half uses
 * the platform's recorder, whose answers the tests fire by hand; the second half calls
 * `useAndroid` first, which gives the phone a native runtime with a scripted microphone.
 * `openCapture` gathers what a page is told in one `heard` list, so comparing it checks the order
 * as well as the content. Time stands still unless a test advances it, and `settle` lets pending
 * promises answer.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createAudioManager } from '../../../platform/devices/android/audioManager';
import { createFiles } from '../../../platform/devices/android/files';
import type { Microphone } from '../../../platform/devices/android/microphone';
import { createAndroidSystem } from '../../../platform/devices/android/system';
import { failureText } from '../../../platform/failure';
import type { FakePhone } from '../../../platform/fake/fakePlatform';
import { newPhone } from '../../testing/openPage';
import { createVoiceCapture, type VoiceCapture, type VoiceCaptureOptions } from './voiceCapture';
import type { VoiceCaptureStartOptions } from './take';

let phone: FakePhone;

beforeEach(() => {
  vi.useFakeTimers();
  phone = newPhone();
});
afterEach(() => vi.useRealTimers());

/** A page's recorder, and what the page hears of it. */
function openCapture(options: VoiceCaptureOptions = {}) {
  // The options are spread last, so a test that passes `isReferencePlaying: undefined` really
  // takes the default answer away.
  const capture = createVoiceCapture({ isReferencePlaying: () => false, ...options });
  const heard: unknown[] = [];
  capture.onStart(() => heard.push('start'));
  capture.onStop((result) => heard.push(result));
  // Failures are kept as text, so that they compare as easily as 'start'.
  capture.onError((failure) => heard.push(failureText(failure)));
  return { capture, heard };
}

const begin = () => phone.recorder.fire('start');
const finish = () => phone.recorder.fire('stop', { tempFilePath: 'temp:1.m4a', durationMs: 1500 });
const fail = (errMsg: string) => phone.recorder.fire('error', { errMsg });
/**
 * What the page should get from `finish`: the recorder's `durationMs` arrives as `duration`.
 */
const take = { tempFilePath: 'temp:1.m4a', duration: 1500 };

it('a take is recorded as the page wants it, and handed over when it ends', () => {
  const { capture, heard } = openCapture();
  capture.start({ format: 'mp3', duration: 5000, sampleRate: 16_000, numberOfChannels: 1 });
  expect(phone.recorder.take).toEqual({ format: 'mp3', durationMs: 5000, sampleRate: 16_000, numberOfChannels: 1 });
  // The recorder has not answered yet, but the take already counts as started.
  expect(() => capture.start()).toThrow('recording_already_started');
  begin();
  expect(capture.getCapabilities()).toMatchObject({ platform: 'web', backend: 'platform_recorder', active: true });
  capture.stop();
  finish();
  expect(heard).toEqual(['start', take]);
  expect(capture.getCapabilities().active).toBe(false);
});

/**
 * The template type lets a recorder's failure message stand as a step of its own.
 */
type Step = 'begin' | 'stop' | 'dispose' | 'finish' | `${string}:fail${string}`;

function go(capture: VoiceCapture, steps: Step[]): void {
  const actions: Record<string, () => void> = {
    begin,
    finish,
    stop: () => capture.stop(),
    dispose: () => capture.dispose(),
  };
  // A step that is not in the table is fired as an error of the recorder, with the step as its
  // message.
  for (const step of steps) (actions[step] ?? (() => fail(step)))();
}

// The steps leave the recorder owing an answer to a stop, and `lastAnswer` is that answer. In
// "stopped too early" the first stop fails, the broken take asks for another, and only the second
// failure frees the recorder.
it.each<[string, steps: Step[], lastAnswer: Step, told: unknown[]]>([
  ['was stopped, twice', ['begin', 'stop', 'stop'], 'finish', ['start', take]],
  ['ran to its end', ['begin'], 'finish', ['start', take]],
  ['lost its microphone', ['begin', 'record:fail lost'], 'stop:fail idle', ['start', 'record:fail lost']],
  ['found no microphone', ['start:fail busy'], 'stop:fail idle', ['start:fail busy']],
  ['was stopped too early', ['stop', 'stop:fail early'], 'stop:fail idle', ['stop:fail early']],
  ['was left with its page', ['begin', 'dispose'], 'finish', ['start']],
  ['was left before it began', ['dispose'], 'stop:fail early', []],
])('after a take that %s, the next page can record as soon as the recorder is done', (_name, steps, answer, told) => {
  const { capture, heard } = openCapture();
  const next = openCapture();
  capture.start();
  go(capture, steps);
  // Both captures share the one recorder of the phone, which still belongs to the first take.
  expect(() => next.capture.start()).toThrow('previous_recording_still_stopping');
  go(capture, [answer]);
  next.capture.start();
  begin();
  // Neither page may hear of the other's take, although both listened to the same recorder.
  expect(heard).toEqual(told);
  expect(next.heard).toEqual(['start']);
});

it('a refused microphone can be tried again at once', () => {
  const { capture, heard } = openCapture();
  // Starts again from inside the error handler, so the recorder must be free before the page is
  // told of the refusal.
  capture.onError(() => capture.start());
  capture.start();
  fail('start:fail auth deny');
  begin();
  expect(heard).toEqual(['start:fail auth deny', 'start']);
});

// --- With Android's own recorder -------------------------------------------------------------------------------------

interface ScriptedMicrophone extends Microphone {
  /**
   * What the question for permission is answered with.
   */
  isAllowed: boolean;
  /**
   * Makes `open` throw, as if the microphone could not be started.
   */
  isBusy: boolean;
  /** A second of sound, in decibels. */
  speak(loudness: number): void;
  /**
   * Tells the recorder that the microphone has gone.
   */
  lose(): void;
  /**
   * Runs when the recorder closes the microphone; a test may replace it with one that throws.
   */
  close(): void;
}

function useAndroid(): ScriptedMicrophone {
  const microphone: ScriptedMicrophone = {
    isAllowed: true,
    isBusy: false,
    // Does nothing until `open` puts a working one in its place.
    speak: () => {},
    lose: () => {},
    close: () => {},
    request: async () => microphone.isAllowed,
    open(sampleRate, hear, onLost) {
      if (microphone.isBusy) throw new Error('start failed');
      microphone.lose = onLost;
      // A constant value makes peak and RMS equal: -30 dB fills the second with about 0.0316.
      microphone.speak = (loudness) => hear(new Float32Array(sampleRate).fill(10 ** (loudness / 20)));
      const effects = new Set<string>();
      return {
        isEnabled: (effect) => effects.has(effect),
        enable: (effect) => effects.add(effect),
        // Looked up only when called, so that a `close` replaced after the opening still counts.
        close: () => microphone.close(),
      };
    },
  };
  const files = createFiles({ write: () => {}, remove: () => {} });
  phone.platform.native = {
    os: 'Android',
    android: createAndroidSystem(files, microphone, createAudioManager({})),
    resolvePath: (path) => path,
  };
  return microphone;
}

/** Lets answers arrive that are on their way. */
const settle = () => vi.advanceTimersByTimeAsync(0);

async function startTake(capture: VoiceCapture, options?: VoiceCaptureStartOptions): Promise<void> {
  capture.start(options);
  await settle();
}

// At -30 dB the target of -22 dB asks for a gain of 8. In the last case the voice is just as
// quiet, but nobody can say whether a reference was playing, so it stays as it is.
it.each<[string, loudness: number, VoiceCaptureOptions, level: object]>([
  ['quiet', -30, {}, { processed: true, gainDb: 8 }],
  ['clear', -17, {}, { processed: false, reason: 'peak_already_present', nativePeakDb: -17 }],
  ['hardly there', -45, {}, { processed: false, reason: 'low_signal' }],
  [
    'perhaps not alone',
    -30,
    { isReferencePlaying: undefined },
    { processed: false, reason: 'reference_playback_or_unknown' },
  ],
])('a voice that is %s', async (_name, loudness, options, level) => {
  const microphone = useAndroid();
  const { capture, heard } = openCapture(options);
  await startTake(capture);
  microphone.speak(loudness);
  // The sound arrives at once; the duration of 1000 comes from the clock alone.
  vi.advanceTimersByTime(1000);
  capture.stop();
  await vi.advanceTimersByTimeAsync(100);
  expect(heard).toEqual(['start', expect.objectContaining({ duration: 1000, level: expect.objectContaining(level) })]);
  // The platform's recorder must not have been used beside Android's own.
  expect(phone.recorder.take).toBeNull();
});

it('Android keeps the sound of its speaker out of the voice', async () => {
  useAndroid();
  const { capture } = openCapture();
  await startTake(capture);
  // Echo cancellation and gain control are expected to report the same, as the scripted microphone
  // grants whatever effect is enabled.
  const attached = { available: true, enabled: true, source: 'session_requested', clientEnabled: true };
  expect(capture.getCapabilities()).toMatchObject({
    backend: 'android_media_recorder',
    recordingSessionId: 1,
    route: 'speaker',
    aec: attached,
    agc: attached,
  });
});

it('a take waits half a second to be made louder, and no longer', async () => {
  const microphone = useAndroid();
  // A promise that never settles, so only the time limit can end the wait.
  const { capture, heard } = openCapture({ prepareRecordingLevel: () => new Promise(() => {}) });
  await startTake(capture);
  microphone.speak(-30);
  capture.stop();
  await vi.advanceTimersByTimeAsync(499);
  // A stopped take still blocks the next one until its result has been handed over.
  expect(() => capture.start()).toThrow('recording_still_saving');
  expect(heard).toEqual(['start']);
  await vi.advanceTimersByTimeAsync(1);
  expect(heard[1]).toMatchObject({ level: { reason: 'latency_budget' } });
});

// Without a duration a take gets one minute; others are kept between 1 second and 10 minutes.
it.each([
  [undefined, 60_000],
  [500, 1000],
  [999_999, 600_000],
])('a take of %s ms ends by itself after %i ms', async (duration, limit) => {
  useAndroid();
  const { capture, heard } = openCapture();
  await startTake(capture, { duration });
  await vi.advanceTimersByTimeAsync(limit - 1);
  expect(heard).toEqual(['start']);
  await vi.advanceTimersByTimeAsync(1);
  expect(heard[1]).toMatchObject({ duration: limit });
});

it('Android keeps no take that was given up, be it while it is recorded or while it is made louder', async () => {
  const microphone = useAndroid();
  const removed = vi.spyOn(phone.platform.files, 'remove');
  const louder = { tempFilePath: '_doc/louder.wav', originalTempFilePath: '_doc/take.m4a' };
  // The first round gives up while recording, the second after the stop but before the levelling
  // has answered.
  for (const isStopped of [false, true]) {
    const { capture } = openCapture({ prepareRecordingLevel: async () => louder as never });
    await startTake(capture);
    microphone.speak(-30);
    if (isStopped) capture.stop();
    capture.dispose();
    await settle();
  }
  // The first round removes only the recorded file; the second removes the louder copy and the
  // original, as both were reported.
  expect(removed.mock.calls.flat()).toEqual([
    expect.stringMatching(/^_doc\/voice-capture-.*m4a$/),
    '_doc/louder.wav',
    '_doc/take.m4a',
  ]);
});

it('nothing begins for a page that did not wait for the answer', async () => {
  const microphone = useAndroid();
  const open = vi.spyOn(microphone, 'open');
  for (const question of ['purpose', 'permission']) {
    // Replaced by the promise's own `resolve`, so the test decides when the answer comes.
    let agree = (_answer: boolean) => {};
    const answer = new Promise<boolean>((resolve) => (agree = resolve));
    // In the 'permission' round the purpose is agreed to at once, so the wait falls on the
    // microphone's own question.
    const requestPermissionPurpose = async () => question === 'permission' || answer;
    microphone.request = () => answer;
    const { capture, heard } = openCapture({ requestPermissionPurpose });
    const left = openCapture({ requestPermissionPurpose });
    await startTake(capture);
    await startTake(left.capture);
    // The agreement comes after both have left. A stopped capture is told why nothing began, a
    // disposed one hears nothing.
    capture.stop();
    left.capture.dispose();
    agree(true);
    await settle();
    expect(heard).toEqual(['recording_stopped_before_start']);
    expect(left.heard).toEqual([]);
  }
  expect(open).not.toHaveBeenCalled();
});

it('a learner who does not want the microphone, or whose phone refuses it, may change their mind', async () => {
  const microphone = useAndroid();
  const { capture, heard } = openCapture();
  // Declines the first explanation only.
  phone.modalAnswers.push(false);
  await startTake(capture);
  microphone.isAllowed = false;
  await startTake(capture);
  // The explanation came twice, because the first was declined; the third message follows the
  // refusal by the phone.
  expect(phone.modals.map(({ title }) => title)).toEqual(['麦克风使用说明', '麦克风使用说明', '权限未开启']);
  microphone.isAllowed = true;
  await startTake(capture);
  expect(heard).toEqual(['microphone_purpose_cancelled', 'microphone_permission_denied', 'start']);
});

// Covers a microphone lost during a take and one that throws on closing. Each is reported once,
// and the same capture can start again afterwards.
it('a recorder that breaks, or does not stop, does not block the next take', async () => {
  const microphone = useAndroid();
  const { capture, heard } = openCapture();
  await startTake(capture);
  microphone.lose();
  await startTake(capture);
  microphone.close = () => {
    throw new Error('stop failed');
  };
  capture.stop();
  await startTake(capture);
  expect(heard).toEqual(['start', 'native_recording_failed', 'start', 'stop failed', 'start']);
});

it('the recorder of the phone steps in for one that does not start', async () => {
  useAndroid().isBusy = true;
  const { capture, heard } = openCapture();
  await startTake(capture, { duration: 5000 });
  // The fallback gets the options of the original call, and the page hears one ordinary take with
  // no error.
  expect(phone.recorder.take).toEqual({ durationMs: 5000 });
  begin();
  finish();
  expect(heard).toEqual(['start', take]);
});
