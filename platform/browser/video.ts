import { Emitter } from '../emitter';
import { PlatformFailure } from '../failure';
import type { VideoEvents, VideoPlayer, VideoSource } from '../platform';
import { keepMoving } from './keepMoving';

/** An iPhone's browser shows nothing but videos in full screen, and has words of its own for it. */
interface IphoneVideo {
  webkitEnterFullscreen?(): void;
  webkitExitFullscreen?(): void;
}

/** What has shown no size by then has no picture. */
const SIZE_LIMIT_MS = 2000;

/** Most browsers refuse outside of full screen, and a computer's always do. */
export function turnScreen(orientation: 'portrait' | 'landscape' | 'any'): void {
  const control = screen.orientation as { lock?(orientation: string): Promise<void> } | undefined;
  control?.lock?.(orientation).catch(() => {});
}

/** Lets a video element speak the events of a phone's video. */
export function createVideo(
  video: HTMLVideoElement & IphoneVideo,
  { src, startTime, autoplay }: VideoSource,
): VideoPlayer {
  const events = new Emitter<VideoEvents>();
  let isDestroyed = false;
  /** Between the first picture shown and the next pause: the element says "playing" again after every seek and stall. */
  let isRunning = false;
  /** Where it goes as soon as it knows its length: WebKit often stands still after a seek before that. */
  let firstPlace = startTime;
  /** Runs while the size of the picture is awaited. */
  let sizeTimer: ReturnType<typeof setTimeout> | undefined;

  const tellMetadata = (): void => {
    clearTimeout(sizeTimer);
    sizeTimer = undefined;
    const duration = Number.isFinite(video.duration) ? video.duration : 0;
    events.emit('loadedmetadata', { duration, width: video.videoWidth, height: video.videoHeight });
  };

  const reactions: Record<string, () => void> = {
    loadedmetadata() {
      if (firstPlace > 0) video.currentTime = firstPlace;
      // WebKit may know the length a little before it knows that there is a picture.
      if (video.videoWidth > 0) tellMetadata();
      else sizeTimer = setTimeout(tellMetadata, SIZE_LIMIT_MS);
    },
    resize() {
      if (sizeTimer !== undefined) tellMetadata();
    },
    playing() {
      if (isRunning || video.paused) return;
      isRunning = true;
      events.emit('play', undefined);
    },
    pause() {
      isRunning = false;
      // An element pauses just before it ends; a page that heard that would take the end for the learner's pause.
      if (video.paused && !video.ended) events.emit('pause', undefined);
    },
    ended() {
      isRunning = false;
      events.emit('ended', undefined);
    },
    // In whole milliseconds: after a seek to 2.03 the element says 2.029999, which is still the sentence before.
    timeupdate: () => events.emit('timeupdate', Math.round(video.currentTime * 1000) / 1000),
    error: () => events.emit('error', { errMsg: `video:fail ${video.error?.message ?? ''}` }),
    fullscreenchange: () => events.emit('fullscreenchange', { fullScreen: document.fullscreenElement === video }),
    webkitbeginfullscreen: () => events.emit('fullscreenchange', { fullScreen: true }),
    webkitendfullscreen: () => events.emit('fullscreenchange', { fullScreen: false }),
  };
  for (const [event, react] of Object.entries(reactions)) video.addEventListener(event, react);
  keepMoving(video);

  function play(): void {
    if (isDestroyed) return;
    video.play().catch((refusal: unknown) => {
      // A pause breaks off a start, and a bad file has its own event. What remains is a browser that wants a tap first.
      if (refusal instanceof DOMException && refusal.name === 'NotAllowedError') events.emit('pause', undefined);
    });
  }

  video.src = src;
  if (autoplay) play();

  return {
    play,
    pause: () => video.pause(),
    seek(seconds) {
      if (video.readyState === video.HAVE_NOTHING) firstPlace = seconds;
      else video.currentTime = seconds;
    },
    rate(rate) {
      video.defaultPlaybackRate = rate;
      video.playbackRate = rate;
    },
    async requestFullScreen(direction) {
      try {
        await (video.webkitEnterFullscreen && !document.fullscreenEnabled
          ? video.webkitEnterFullscreen()
          : video.requestFullscreen());
      } catch {
        throw new PlatformFailure('requestFullScreen:fail the browser refused');
      }
      if (direction !== undefined) turnScreen(direction === 0 ? 'portrait' : 'landscape');
    },
    exitFullScreen() {
      if (document.fullscreenElement === video) document.exitFullscreen().catch(() => {});
      else if (!document.fullscreenEnabled) video.webkitExitFullscreen?.();
    },
    on: (event, listener) => events.on(event, listener),
    destroy() {
      isDestroyed = true;
      clearTimeout(sizeTimer);
      events.clear();
      // An element that is only taken out of the page goes on loading.
      video.pause();
      video.removeAttribute('src');
      video.load();
    },
  };
}
