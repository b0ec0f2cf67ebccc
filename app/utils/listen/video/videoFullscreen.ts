/*
 * Sends the page's video into full screen and brings it back. One flag, `#state.isOn`, goes up
 * before the player is asked and afterwards follows the player's `fullscreenchange` events. On iOS
 * the request waits for the layout freeze, elsewhere it is made directly. Leaving lowers the flag,
 * locks portrait and releases the freeze. When the app is hidden, `suspendForAppHide` must run
 * before `resumeAfterAppHide`, which does nothing without the state that the former stored.
 */
import { nextTick, reactive } from 'vue';
import { platform } from '../../../../platform/current';
import { quietly } from '../../audio/quietly';
import { toast } from '../../toast';
import { FullscreenPause } from './fullscreenPause';
import { type FreezeHost, fullscreenFailed, LayoutFreeze } from './layoutFreeze';
import type { MediaPlayer } from './mediaPlayer';

interface FullscreenHost extends Pick<FreezeHost, 'visibility' | 'videoId' | 'measure'> {
  player: MediaPlayer;
  isCovered(): boolean;
  /** The video has its place in the page again. */
  onSettled(): void;
}

/** The screen may still be turning when it is locked the first time. */
const LOCK_AGAIN_MS = 350;

const isIos = (): boolean => platform.device.systemInfo().platform === 'ios';
const lockPortrait = (): void => quietly(() => platform.device.lockPortrait?.());

/** Takes a page's video into full screen and back. */
export class VideoFullscreen {
  readonly #state = reactive({ isOn: false });
  readonly freeze: LayoutFreeze;
  readonly pause = new FullscreenPause(() => this.isWatched);
  #portraitTimer: ReturnType<typeof setTimeout> | undefined;
  /** From the hiding of the app on iOS until it is back. */
  #resume: { visible: boolean; dismiss: boolean } | undefined;

  constructor(private readonly host: FullscreenHost) {
    this.freeze = new LayoutFreeze({
      ...host,
      isFullscreen: () => this.isOn,
      onReleased: host.onSettled,
      onBroken: () => {
        this.exit();
        if (host.visibility.isVisible) fullscreenFailed();
      },
    });
    host.player.events.on('fullscreenchange', ({ fullScreen }) => this.#onChange(fullScreen));
  }

  /** From the moment the page decides to enter. */
  get isOn(): boolean {
    return this.#state.isOn;
  }

  /** The system's controls are in the learner's hand. */
  get isWatched(): boolean {
    return this.isOn && this.host.visibility.isVisible;
  }

  /** On iOS the page stays as it is, below the system's own view. */
  get coversWindow(): boolean {
    return this.isOn && !isIos();
  }

  get mayEnter(): boolean {
    return !this.isOn && this.host.visibility.isVisible && !this.freeze.isPending;
  }

  enter(): void {
    const { player } = this.host;
    if (!this.mayEnter) return;
    if (!player.hasVideo) return toast(player.hasAudio ? '当前为纯音频素材' : '暂无视频素材');
    if (this.host.isCovered()) return toast('请先取消字幕遮挡再进入全屏');
    // A second lock left over from the last exit must not fire into the new full screen.
    clearTimeout(this.#portraitTimer);
    void (isIos() ? this.freeze.request(() => void this.#request()) : this.#request());
  }

  exit(): void {
    // A request still waiting on the freeze is withdrawn as well, so an exit before the flag has
    // gone up still prevents the entry.
    this.freeze.clearRequest();
    this.freeze.release();
    this.pause.clear();
    if (this.isOn) this.#leave();
  }

  suspendForAppHide(): void {
    if (!isIos()) return;
    const { visibility } = this.host;
    const earlier = this.#resume;
    // Built before `exit()` below, which lowers the flag it reads. If the app is hidden twice
    // without a return, the first `visible` stays, since `pageHidden` may have been set by then,
    // and `dismiss` stays true once it was.
    this.#resume = {
      visible: earlier?.visible ?? !visibility.pageHidden,
      dismiss: Boolean(earlier?.dismiss || this.isOn || this.freeze.state.layout || this.freeze.isPending),
    };
    visibility.appHidden = true;
    this.exit();
  }

  resumeAfterAppHide(): void {
    const { visibility } = this.host;
    const resume = this.#resume;
    if (!resume) return;
    this.#resume = undefined;
    visibility.appHidden = false;
    // The page counts as seen again only if it was seen before the hiding and no other page has
    // come over it since.
    if (resume.visible && !visibility.routeHidden) visibility.pageHidden = false;
    // A hidden app may not have been allowed to leave.
    if (resume.dismiss) this.#leave();
    this.freeze.release();
  }

  async #request(): Promise<void> {
    const { player, visibility } = this.host;
    this.#state.isOn = true;
    await nextTick();
    // `exit()` may have run during the tick; the player must not be asked then.
    if (!this.isOn) return;
    if (!visibility.isVisible) return this.exit();
    const isAndroid = platform.device.systemInfo().platform === 'android';
    if (isAndroid) quietly(() => platform.device.unlockOrientation?.());
    try {
      // Android gets no direction, its orientation having been unlocked above; elsewhere a
      // portrait video asks for 0 and any other for 90.
      await player.video?.requestFullScreen(isAndroid ? undefined : player.isPortrait ? 0 : 90);
    } catch {
      this.#state.isOn = false;
      this.#restorePortrait();
      if (visibility.isVisible) fullscreenFailed();
    }
  }

  #onChange(entered: boolean): void {
    // Must be read before the flag is overwritten. A player that reports full screen after
    // `exit()` finds the flag down, so the entry counts as unasked. The next line raises the flag,
    // without which `exit()` would not reach `#leave()`.
    const isUnasked = entered && !this.isWatched;
    this.#state.isOn = entered;
    if (isUnasked) this.exit();
    else if (!entered) {
      this.#restorePortrait();
      // Comes after the flag is down, because the subtitle cover does not measure the video while
      // `isOn` holds.
      this.host.onSettled();
    }
  }

  #leave(): void {
    this.#state.isOn = false;
    quietly(() => this.host.player.video?.exitFullScreen());
    this.#restorePortrait();
  }

  #restorePortrait(): void {
    lockPortrait();
    clearTimeout(this.#portraitTimer);
    this.#portraitTimer = setTimeout(() => {
      if (!this.isOn && this.host.visibility.isVisible) lockPortrait();
    }, LOCK_AGAIN_MS);
    this.freeze.release();
  }
}
