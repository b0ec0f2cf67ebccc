import { Emitter } from '../../../../platform/emitter';
import type { Drawn } from '../../../../platform/platform';
import { measure } from '../../../../platform/view/measure';
import { MediaPlayer } from './mediaPlayer';
import { SubtitleCover } from './subtitleCover';
import { VideoFullscreen } from './videoFullscreen';
import { Visibility } from './visibility';

interface StageNames {
  /** The ids of the page's root and of its video. */
  pageId: string;
  videoId: string;
  logTag: string;
}

/** What the two pages with a video have alike: the player, full screen, the subtitle cover, and whether anybody is looking. */
export class VideoStage {
  readonly visibility = new Visibility();
  /** "hidden": the page, or the whole app, has gone out of sight. */
  readonly events = new Emitter<{ hidden: undefined }>();
  readonly player: MediaPlayer;
  readonly fullscreen: VideoFullscreen;
  readonly cover: SubtitleCover;

  constructor(
    page: Drawn,
    readonly names: StageNames,
  ) {
    const { visibility } = this;
    const { pageId, videoId, logTag } = names;
    this.player = new MediaPlayer(logTag);
    this.fullscreen = new VideoFullscreen({
      visibility,
      videoId,
      player: this.player,
      measure: () => measure(page, [pageId, videoId]),
      isCovered: () => this.cover.state.enabled,
      onSettled: () => void this.cover.refreshBounds(),
    });
    this.cover = new SubtitleCover({
      measureVideo: async () => (await measure(page, [videoId]))[0],
      isUnsettled: () => this.fullscreen.isOn || this.fullscreen.freeze.state.layout !== null || !visibility.isVisible,
    });
  }

  show(): void {
    const { visibility } = this;
    visibility.routeHidden = false;
    visibility.pageHidden = visibility.appHidden;
    this.fullscreen.freeze.release();
  }

  hide(): void {
    this.visibility.routeHidden = true;
    this.fullscreen.exit();
    this.#interrupt();
  }

  hideApp(): void {
    this.fullscreen.suspendForAppHide();
    this.#interrupt();
  }

  resize(): void {
    this.fullscreen.freeze.release();
    void this.cover.refreshBounds();
  }

  dispose(): void {
    this.hide();
    this.visibility.disposed = true;
    this.player.releaseAudio();
  }

  #interrupt(): void {
    this.visibility.pageHidden = true;
    this.events.emit('hidden', undefined);
  }
}
