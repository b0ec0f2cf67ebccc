/*
 * Turns the microphone's samples into 16-bit parts while recording, and on `stop` writes them as
 * one file behind a WAV header. `start` opens the microphone under a new session number. The
 * recorder reports that number in its configuration, and the effect classes use it to find the
 * same open microphone. Sample rate and path must be set before `start` and `stop` use them.
 */
import type { AndroidClasses, AndroidMediaRecorder, AudioEffect, AudioEffectClass } from '../../androidSystem';
import { wavHeader } from '../../wavHeader';
import { joinBytes } from './bytes';
import type { AndroidFiles } from './files';
import type { Microphone, OpenMicrophone, VoiceEffect } from './microphone';

const effectTypes: Record<VoiceEffect, string> = {
  echoCancellation: '7B491460-8D4D-11E0-BD61-0002A5D5C51B',
  autoGainControl: '0A8ABFE0-654C-11E0-BA26-0002A5D5C51B',
};

/** Records 16-bit samples, since the browser's own encoder is not done when `stop` returns. */
export function createRecorderClasses(
  microphone: Microphone,
  files: Pick<AndroidFiles, 'write'>,
): Pick<
  AndroidClasses,
  | 'android.media.MediaRecorder'
  | 'android.media.audiofx.AcousticEchoCanceler'
  | 'android.media.audiofx.AutomaticGainControl'
> {
  /** The open microphones by the number of their session. */
  const sessions = new Map<number, OpenMicrophone>();
  // Numbers are handed out from 1, so the 0 of a recorder that has not started matches no session.
  let lastSession = 0;

  class Recorder implements AndroidMediaRecorder {
    #sampleRate = 8000;
    #path = '';
    #parts: Uint8Array[] = [];
    #peak = 0;
    #session = 0;
    #onError: (() => void) | null = null;

    setAudioSource = () => {};
    setOutputFormat = () => {};
    setAudioEncoder = () => {};
    setAudioChannels = () => {};
    setAudioEncodingBitRate = () => {};
    setAudioSamplingRate = (rate: number) => void (this.#sampleRate = rate);
    setOutputFile = (path: string) => void (this.#path = path);
    setOnErrorListener = (listener: (() => void) | null) => void (this.#onError = listener);
    prepare = () => {};

    start(): void {
      const hear = (samples: Float32Array): void => {
        // Samples are clamped before scaling because an `Int16Array` wraps around: 1.2 becomes
        // 32,767, where without the clamp 39,320 would turn into -26,216.
        const part = Int16Array.from(samples, (sample) => Math.round(Math.min(1, Math.max(-1, sample)) * 32_767));
        this.#parts.push(new Uint8Array(part.buffer));
        // Starting from the previous peak carries the loudest sample across parts until
        // `getMaxAmplitude` reads it.
        this.#peak = part.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), this.#peak);
      };
      // The listener is looked up when the microphone is lost, so one that was set or replaced
      // after `start` is the one called.
      const opened = microphone.open(this.#sampleRate, hear, () => this.#onError?.());
      this.#session = ++lastSession;
      sessions.set(this.#session, opened);
    }
    stop(): void {
      // Without a running session, which includes a second `stop` or one after `release`, this
      // throws and writes no file.
      if (!sessions.has(this.#session)) throw new Error('stop failed');
      // The microphone is closed first, so it does not stay open if writing fails.
      this.release();
      const data = joinBytes(...this.#parts);
      files.write(this.#path, joinBytes(wavHeader({ sampleRate: this.#sampleRate, channels: 1 }, data.length), data));
    }
    release(): void {
      // Without an open session both lines do nothing, so releasing after `stop` or twice is
      // allowed.
      sessions.get(this.#session)?.close();
      sessions.delete(this.#session);
    }

    getMaxAmplitude(): number {
      const peak = this.#peak;
      // Reading resets the peak: each answer covers the sound since the previous call, and is 0 if
      // none arrived.
      this.#peak = 0;
      return peak;
    }
    getActiveRecordingConfiguration() {
      const running = sessions.get(this.#session);
      if (!running) return null;
      // The list is fixed at this moment; an effect enabled later appears in the next
      // configuration.
      const effects = (Object.keys(effectTypes) as VoiceEffect[]).filter((effect) => running.isEnabled(effect));
      return {
        getClientAudioSessionId: () => this.#session,
        getClientEffects: () => effects.map((effect) => ({ type: effectTypes[effect] })),
      };
    }
  }

  const effectClass = (effect: VoiceEffect): AudioEffectClass => ({
    isAvailable: () => true,
    create(session): AudioEffect | null {
      // A number whose session has ended, or never began, gives null in place of an effect.
      const running = sessions.get(session);
      return (
        (running && {
          hasControl: () => true,
          getEnabled: () => running.isEnabled(effect),
          setEnabled(on) {
            if (on) running.enable(effect);
            return 0;
          },
          release: () => {},
        }) ??
        null
      );
    },
  });

  return {
    'android.media.MediaRecorder': Recorder,
    'android.media.audiofx.AcousticEchoCanceler': effectClass('echoCancellation'),
    'android.media.audiofx.AutomaticGainControl': effectClass('autoGainControl'),
  };
}
