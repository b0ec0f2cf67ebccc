import type { Drawn, VideoPlayer } from '../platform';
import { elementWithin } from '../view/measure';

/** The video element with this id, or the one inside the element with it. */
export function createVideo(page: Drawn, id: string): VideoPlayer | undefined {
  const element = elementWithin(page, id);
  const video = element instanceof HTMLVideoElement ? element : element?.querySelector('video');
  if (!video) return undefined;
  return {
    // A refused start leaves the video paused, which its own events and controls show.
    play: () => void video.play().catch(() => {}),
    pause: () => video.pause(),
    seek: (seconds) => void (video.currentTime = seconds),
    rate: (rate) => {
      video.defaultPlaybackRate = rate;
      video.playbackRate = rate;
    },
    requestFullScreen: () => void video.requestFullscreen?.().catch(() => {}),
    exitFullScreen: () => {
      if (document.fullscreenElement) void document.exitFullscreen().catch(() => {});
    },
  };
}
