import type { VoiceCaptureResult } from '../../app/utils/voiceCapture/take';
import { createVoiceCapture } from '../../app/utils/voiceCapture/voiceCapture';
import { platform } from '../../platform/current';
import { failureText } from '../../platform/failure';
import { listenTo } from './hearing';

/** What the learner does while the running app records: a road loads this file into it. */

let tracks: MediaStreamTrack[] = [];
let volume = 1;

const openMicrophone = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
navigator.mediaDevices.getUserMedia = async (wish) => {
  const context = new AudioContext();
  const gain = new GainNode(context, { gain: volume });
  const heard = context.createMediaStreamDestination();
  context
    .createMediaStreamSource(await openMicrophone(wish))
    .connect(gain)
    .connect(heard);
  tracks = heard.stream.getTracks();
  return heard.stream;
};

function unplugMicrophone(): void {
  for (const track of tracks) {
    track.stop();
    // Browsers say so only when it was not the page that ended it.
    track.dispatchEvent(new Event('ended'));
  }
}

/** Agrees to what the microphone is for, and takes note when it was refused. */
setInterval(() => {
  for (const button of document.querySelectorAll('button')) {
    if (['继续', '知道了'].includes(button.innerText)) button.click();
  }
}, 100);

/** Records for a second, as pages do. Answers the take, or the text of what went wrong. */
function record({ unplug = false, loudness = 1 } = {}): Promise<VoiceCaptureResult | string> {
  volume = loudness;
  return new Promise((resolve) => {
    const capture = createVoiceCapture({ isReferencePlaying: () => false });
    capture.onStart(() => setTimeout(() => (unplug ? unplugMicrophone() : capture.stop()), 1000));
    capture.onStop(resolve);
    capture.onError((failure) => resolve(failureText(failure)));
    capture.start({ format: 'mp3', sampleRate: 16_000, numberOfChannels: 1 });
  });
}

/** Plays a sound to its end, and answers what was to be heard. */
async function hear(path: string): ReturnType<typeof listenTo> {
  const sound = platform.media.createAudio();
  await new Promise((resolve, reject) => {
    sound.on('ended', () => resolve(undefined));
    sound.on('error', reject);
    sound.src = path;
    sound.play();
  });
  return listenTo(path);
}

const learner = { record, hear };
type Learner = typeof learner;
declare global {
  var learner: Learner;
}
globalThis.learner = learner;
