import type { AndroidSystem } from '../../../../platform/androidSystem';
import { quietly } from '../../audio/quietly';
import type { TakeCapabilities } from '../capabilities';
import { attachVoiceEffects } from '../voiceEffects';
import type { VoiceCaptureStartOptions } from '../take';

/** Android's numbers for what is recorded, and how. */
const VOICE_COMMUNICATION = 7;
const MPEG_4 = 2;
const AAC = 3;

/** One take on Android's own recorder, which can take the sound of the speaker out of the voice. */
export interface AndroidTake {
  readonly filePath: string;
  /** Once the start was told: what the microphone heard before does not count. */
  listen(capabilities: TakeCapabilities): void;
  /** Ends it and answers how long and how loud it was. Throws when there is no recording. */
  stop(): { duration: number; peak?: number };
  release(): void;
}

export function startAndroidMediaRecorder(
  system: AndroidSystem,
  resolvePath: (path: string) => string,
  { sampleRate, encodeBitRate }: VoiceCaptureStartOptions,
  onBroken: () => void,
): AndroidTake {
  const Recorder = system.load('android.media.MediaRecorder');
  const recorder = new Recorder();
  const digits = Math.random().toString(36).slice(2, 8).padEnd(6, '0');
  const filePath = `_doc/voice-capture-${Date.now()}-${digits}.m4a`;
  let releaseEffects: (() => void) | undefined;
  let hasPeak = false;

  const release = (): void => {
    quietly(() => recorder.setOnErrorListener?.(null));
    releaseEffects?.();
    quietly(() => recorder.release());
  };

  try {
    recorder.setOnErrorListener?.(onBroken);
    // Each step counts on the ones before it.
    recorder.setAudioSource(VOICE_COMMUNICATION);
    recorder.setOutputFormat(MPEG_4);
    recorder.setAudioEncoder(AAC);
    recorder.setAudioSamplingRate(Math.max(8000, sampleRate || 16_000));
    recorder.setAudioChannels(1);
    recorder.setAudioEncodingBitRate(Math.max(32_000, encodeBitRate || 64_000));
    recorder.setOutputFile(resolvePath(filePath));
    recorder.prepare();
    recorder.start();
  } catch (failure) {
    release();
    throw failure;
  }
  const startedAt = Date.now();

  return {
    filePath,
    listen(capabilities) {
      quietly(() => (hasPeak = recorder.getMaxAmplitude?.() !== undefined));
      releaseEffects = attachVoiceEffects(system, recorder, capabilities);
    },
    stop() {
      let peak: number | undefined;
      if (hasPeak) quietly(() => (peak = recorder.getMaxAmplitude?.()));
      recorder.stop();
      return { duration: Math.max(0, Date.now() - startedAt), peak };
    },
    release,
  };
}
