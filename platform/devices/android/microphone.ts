/** What improves a voice, in the browser's words. */
export type VoiceEffect = 'echoCancellation' | 'autoGainControl';

/** The microphone behind the recorder of a simulated Android. */
export interface Microphone {
  /** Asks the person, and answers whether they agreed. */
  request(): Promise<boolean>;
  /** Begins at once, which takes a request that was granted just now. */
  open(sampleRate: number, hear: (samples: Float32Array) => void, onLost: () => void): OpenMicrophone;
}

export interface OpenMicrophone {
  isEnabled(effect: VoiceEffect): boolean;
  enable(effect: VoiceEffect): void;
  close(): void;
}

/** A granted microphone that nobody records from is closed again. */
const IDLE_MS = 2000;
const BUFFER_SAMPLES = 1024;

export function createMicrophone(): Microphone {
  let granted: MediaStream | undefined;

  const close = (stream: MediaStream): void => stream.getTracks().forEach((track) => track.stop());
  const take = (): MediaStream | undefined => {
    const stream = granted;
    granted = undefined;
    return stream;
  };

  return {
    async request() {
      try {
        // Quiet voices stay quiet, so that the app has something to raise.
        const audio = { channelCount: 1, echoCancellation: false, noiseSuppression: false, autoGainControl: false };
        const stream = await navigator.mediaDevices.getUserMedia({ audio });
        granted = stream;
        setTimeout(() => granted === stream && close(take()!), IDLE_MS);
        return true;
      } catch (failure) {
        if (failure instanceof DOMException && failure.name === 'NotAllowedError') return false;
        throw failure;
      }
    },

    open(sampleRate, hear, onLost) {
      const stream = take();
      const track = stream?.getAudioTracks()[0];
      if (!stream || !track) throw new Error('The microphone was not allowed');
      const context = new AudioContext({ sampleRate });
      // Deprecated, but the only tap that is there at once: a worklet would have to be loaded first.
      const tap = context.createScriptProcessor(BUFFER_SAMPLES, 1, 1);
      tap.onaudioprocess = ({ inputBuffer }) => hear(inputBuffer.getChannelData(0));
      context.createMediaStreamSource(stream).connect(tap).connect(context.destination);
      track.onended = onLost;
      const enabled = new Set<VoiceEffect>();
      return {
        isEnabled: (effect) => enabled.has(effect),
        enable(effect) {
          enabled.add(effect);
          // The browser takes its time, and may leave it at that.
          track.applyConstraints({ [effect]: true }).catch(() => {});
        },
        close() {
          track.onended = null;
          close(stream);
          void context.close();
        },
      };
    },
  };
}
