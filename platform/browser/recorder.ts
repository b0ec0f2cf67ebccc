/*
 * Runs one microphone take at a time and reports how it goes through events. A take moves from
 * opening to recording to ending to over, and the shared `current` points to it until it is
 * closed. Starting asks for the microphone and then sets up the browser's recorder, whose
 * callbacks drive the later steps. A stop call or the timer merely asks for the end; the file is
 * built once the recorder reports that it has stopped. Failures on the way meet in one place,
 * which closes the take before telling anybody.
 */
import { Emitter } from '../emitter';
import { failureText, PlatformFailure } from '../failure';
import type { Recorder, RecorderEvents, RecorderOptions } from '../platform';
import { register } from './fileStore';

const DEFAULT_DURATION_MS = 60_000;

/** Browsers write no MP3. What every browser plays comes first, so that a take can be heard on another learner's phone. */
const FILE_TYPES = [
  { mimeType: 'audio/mp4;codecs=mp4a.40.2', extension: 'm4a' },
  { mimeType: 'audio/mp4', extension: 'm4a' },
  { mimeType: 'audio/webm', extension: 'webm' },
  { mimeType: 'audio/ogg', extension: 'ogg' },
] as const;

interface Take {
  options: RecorderOptions;
  /** "ending" from the first stop on, by whomever, until the file is complete. */
  state: 'opening' | 'recording' | 'ending' | 'over';
  /** Calls of `stop` that nobody answered yet. */
  openStops: number;
  stream?: MediaStream;
  recorder?: MediaRecorder;
  timer?: ReturnType<typeof setTimeout>;
  startedAt: number;
  durationMs: number;
}

export function createRecorder(): Recorder {
  const events = new Emitter<RecorderEvents>();
  let current: Take | undefined;

  const fail = (errMsg: string): void => events.emit('error', { errMsg });

  /** Frees the microphone and the recorder, so that a listener of the last event may start the next take. */
  const close = (take: Take): void => {
    take.state = 'over';
    clearTimeout(take.timer);
    // Stopping the tracks is what releases the microphone; without it the browser would go on
    // holding it after the take.
    for (const track of take.stream?.getTracks() ?? []) track.stop();
    // A take stopped during the permission question is closed again when its stream arrives. By
    // then a newer take may be current and must stay so.
    if (current === take) current = undefined;
  };

  const answerStops = (take: Take, reason: string): void => {
    for (; take.openStops > 0; take.openStops--) fail(`stop:fail ${reason}`);
  };

  // Several paths may report the same broken take; the first one closes it and the rest return
  // here. Waiting stop calls each get the reason as their own failure, otherwise it is told once
  // as a general error.
  const breakOff = (take: Take, errMsg: string): void => {
    if (take.state === 'over') return;
    close(take);
    if (take.openStops > 0) answerStops(take, errMsg);
    else fail(errMsg);
  };

  const end = (take: Take): void => {
    if (take.state !== 'recording') return;
    take.state = 'ending';
    take.durationMs = Math.round(performance.now() - take.startedAt);
    // The recorder may have stopped by itself already, with its `onstop` still to come; that then
    // finds "ending" and finishes the file.
    if (take.recorder?.state === 'recording') take.recorder.stop();
  };

  const record = (take: Take, stream: MediaStream): void => {
    const type = FILE_TYPES.find(({ mimeType }) => MediaRecorder.isTypeSupported(mimeType));
    const { encodeBitRate, durationMs } = take.options;
    const recorder = new MediaRecorder(stream, {
      ...(type && { mimeType: type.mimeType }),
      ...(encodeBitRate && { audioBitsPerSecond: encodeBitRate }),
    });
    const chunks: Blob[] = [];

    take.recorder = recorder;
    recorder.onstart = () => {
      if (take.state !== 'opening') return;
      take.state = 'recording';
      take.startedAt = performance.now();
      // A duration of 0 or none gives the default of 60 seconds.
      take.timer = setTimeout(() => end(take), durationMs || DEFAULT_DURATION_MS);
      events.emit('start', undefined);
    };
    recorder.ondataavailable = ({ data }) => {
      if (data.size > 0) chunks.push(data);
    };
    recorder.onerror = () => breakOff(take, 'record:fail');
    recorder.onstop = () => {
      // It also stops by itself when the microphone is unplugged or taken away.
      if (take.state !== 'ending') return breakOff(take, 'record:fail the microphone was lost');
      if (chunks.length === 0) return breakOff(take, 'record:fail nothing was recorded');
      close(take);
      // Drops the parameters: "audio/webm;codecs=opus" becomes "audio/webm".
      const file = new Blob(chunks, { type: recorder.mimeType.replace(/;.*$/, '') });
      const tempFilePath = register(file, `recording.${type?.extension ?? 'webm'}`);
      // The stop event answers one call, the rest fail: three calls give one file and two errors.
      // After the timer the count is 0 and stays there.
      take.openStops = Math.max(0, take.openStops - 1);
      events.emit('stop', { tempFilePath, durationMs: take.durationMs });
      answerStops(take, 'the recording is over');
    };
    // Without a time slice the data comes when the recorder stops, before `onstop` runs.
    recorder.start();
  };

  const open = async (take: Take): Promise<void> => {
    try {
      if (!navigator.mediaDevices)
        throw new PlatformFailure('start:fail the browser gives a microphone to secure addresses only');
      take.stream = await navigator.mediaDevices.getUserMedia({
        audio: { channelCount: take.options.numberOfChannels ?? 1, echoCancellation: true, autoGainControl: true },
      });
      // Stopped while the browser was still asking the learner.
      if (take.state === 'over') close(take);
      else record(take, take.stream);
    } catch (failure) {
      const refused = failure instanceof DOMException && failure.name === 'NotAllowedError';
      breakOff(take, refused ? 'start:fail auth deny' : `start:fail ${failureText(failure)}`);
    }
  };

  return {
    start(options) {
      if (current) throw new PlatformFailure('start:fail a recording is running');
      current = { options, state: 'opening', openStops: 0, startedAt: 0, durationMs: 0 };
      void open(current);
    },
    stop() {
      const take = current;
      if (!take) {
        // Told after `stop` has returned, as its other answers are.
        queueMicrotask(() => fail('stop:fail nothing is being recorded'));
        return;
      }
      take.openStops++;
      if (take.state === 'opening') queueMicrotask(() => breakOff(take, 'stopped before the start'));
      else end(take);
    },
    on: (event, listener) => events.on(event, listener),
    off: (event, listener) => events.off(event, listener),
  };
}
