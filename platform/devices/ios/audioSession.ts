/*
 * Keeps category, options, mode, echo cancellation and gain in variables that the getters read
 * back, while the output port follows from the headset given at creation.
 */
import type { IosAudioSession } from '../../iosAudioSession';

/** Remembers what it is told: a browser leaves it to the system where sound goes. */
export function createAudioSession({ headset = false } = {}): IosAudioSession {
  let category = 'AVAudioSessionCategoryPlayback';
  let options = 0;
  let mode = 'AVAudioSessionModeDefault';
  let prefersEchoCancelledInput = false;
  let gain = 0.4;
  return {
    category: () => category,
    categoryOptions: () => options,
    mode: () => mode,
    setCategory(next, nextOptions = 0) {
      category = next;
      // Options that are left out become 0 and do not carry over from the previous category.
      options = nextOptions;
    },
    setMode: (next) => void (mode = next),
    setActive: () => {},
    outputPortTypes: () => [headset ? 'Headphones' : 'Speaker'],
    isEchoCancelledInputAvailable: () => true,
    // A preference counts as fulfilled at once, so this and the next getter give the same answer.
    isEchoCancelledInputEnabled: () => prefersEchoCancelledInput,
    prefersEchoCancelledInput: () => prefersEchoCancelledInput,
    setPrefersEchoCancelledInput: (preferred) => void (prefersEchoCancelledInput = preferred),
    isInputGainSettable: () => true,
    inputGain: () => gain,
    setInputGain: (next) => void (gain = next),
  };
}
