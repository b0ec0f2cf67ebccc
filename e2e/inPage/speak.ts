import { createResilientAudioPlayer } from '../../app/utils/audio/resilientAudioPlayer';
import { wordAudioUrl } from '../../app/utils/audio/wordAudioUrl';

/** Speaks a word inside the running app, as its pages do. Answers what was heard, with the place in the sound at every start. */
export function speak(word: string): Promise<string[]> {
  return new Promise((resolve) => {
    const heard: string[] = [];
    const player = createResilientAudioPlayer({
      isCurrent: () => true,
      onContext(context) {
        context?.on('play', () => heard.push(`play ${context.currentTime.toFixed(1)}`));
        context?.on('waiting', (reason) => reason && heard.push('recovery'));
        context?.on('ended', () => resolve([...heard, 'ended']));
      },
      onFailure: () => resolve([...heard, 'failed']),
    });
    player.play(wordAudioUrl({}, word));
  });
}
