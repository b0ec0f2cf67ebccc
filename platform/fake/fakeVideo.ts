/*
 * Makes a video player out of a sound: commands go to the sound, and its events come back
 * translated into the video's. Only full screen is kept by the video itself. `fire` sends an event
 * straight to the video's listeners, past the sound.
 */
import { Emitter } from '../emitter';
import { PlatformFailure } from '../failure';
import type { AudioContext, VideoEvents, VideoPlayer, VideoSource } from '../platform';

export interface FakeVideo extends VideoPlayer {
  /** It is the video's clock: a test that lets sounds run lets videos run. */
  sound: AudioContext;
  refusesFullScreen: boolean;
  /** `null` outside of full screen. */
  fullScreen: { direction?: number } | null;
  fire<E extends keyof VideoEvents>(event: E, payload: VideoEvents[E]): void;
}

export function createFakeVideo(sound: AudioContext, { src, startTime, autoplay }: VideoSource): FakeVideo {
  const events = new Emitter<VideoEvents>();
  sound.on('canplay', () => {
    // Moves first, so that whoever hears `loadedmetadata` already finds the sound at its start
    // position.
    if (startTime > 0) sound.seek(startTime);
    events.emit('loadedmetadata', { duration: sound.duration, width: 640, height: 360 });
  });
  // Rounded to whole milliseconds: 1.23456 becomes 1.235.
  sound.on('timeupdate', () => events.emit('timeupdate', Math.round(sound.currentTime * 1000) / 1000));
  sound.on('error', (failure) => events.emit('error', failure));
  for (const event of ['play', 'pause', 'ended'] as const) sound.on(event, () => events.emit(event, undefined));
  // Follows the listeners above, so that nothing is missed from a sound that reports as soon as it
  // has an address.
  sound.src = src;
  if (autoplay) sound.play();

  const show = (fullScreen: FakeVideo['fullScreen']): void => {
    // Set before the event, so listeners that look at `fullScreen` see the new state.
    video.fullScreen = fullScreen;
    events.emit('fullscreenchange', { fullScreen: fullScreen !== null });
  };
  const video: FakeVideo = {
    sound,
    refusesFullScreen: false,
    fullScreen: null,
    play: () => sound.play(),
    pause: () => sound.pause(),
    seek: (seconds) => sound.seek(seconds),
    rate: (rate) => void (sound.playbackRate = rate),
    async requestFullScreen(direction) {
      if (video.refusesFullScreen) throw new PlatformFailure('requestFullScreen:fail');
      show({ direction });
    },
    // Outside of full screen it does nothing and sends no event.
    exitFullScreen: () => void (video.fullScreen && show(null)),
    on: (event, listener) => events.on(event, listener),
    fire: (event, payload) => events.emit(event, payload),
    destroy() {
      // Comes first, so that a pause event from the next step reaches nobody.
      events.clear();
      sound.pause();
      sound.destroy();
    },
  };
  return video;
}
