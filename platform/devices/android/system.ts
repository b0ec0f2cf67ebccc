import type { AndroidAudioManager, AndroidClasses, AndroidSystem } from '../../androidSystem';
import { byteClasses } from './bytes';
import { createCodecClasses } from './codec';
import type { AndroidFiles } from './files';
import type { Microphone } from './microphone';
import { createRecorderClasses } from './recorder';

const MICROPHONE = 'android.permission.RECORD_AUDIO';

/** As much of Android as it takes to record a voice and to work on the recording. */
export function createAndroidSystem(
  files: AndroidFiles,
  microphone: Microphone,
  audioManager: AndroidAudioManager,
): Required<AndroidSystem> {
  const classes: AndroidClasses = {
    ...files.classes,
    ...byteClasses,
    ...createCodecClasses(files),
    ...createRecorderClasses(microphone, files),
  };
  return {
    load: (name) => classes[name],
    audioManager: () => audioManager,
    async requestPermissions(names) {
      const isGranted = !names.includes(MICROPHONE) || (await microphone.request());
      return { granted: isGranted ? names : [], denied: isGranted ? [] : names, deniedForGood: [] };
    },
  };
}
