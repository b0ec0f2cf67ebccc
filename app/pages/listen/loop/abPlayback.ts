/*
 * Loops the chosen stretch and keeps the lit words in step with the player. The player's reports
 * drive it: each accepted time moves the subtitle clock, and while the loop is on, one outside of
 * the stretch starts the next pass at A. What the learner wants is held apart from what the player
 * does, so a start that nobody asked for is paused again. After a restart, a pending seek and a
 * timed guard hold off reports that still belong to the pass before.
 */
import { nextTick, reactive } from 'vue';
import type { ListenedMaterial } from '../../../utils/listen/playback/listenedMaterial';
import type { MediaPlayer } from '../../../utils/listen/video/mediaPlayer';
import { giveUpLateSeek, hasLanded, type PendingSeek, videoPlaybackRates } from '../../../utils/listen/video/seeking';
import type { TimedLine } from '../../../utils/listen/video/timedLine';
import type { VideoStage } from '../../../utils/listen/video/videoStage';
import { nextStep } from '../../../utils/lists/nextStep';
import type { AbSelection } from './abSelection';
import { SubtitleClock } from './subtitleClock';
import type { SubtitleFollow } from './subtitleFollow';

interface AbPlaybackHost {
  stage: VideoStage;
  material: ListenedMaterial;
  selection: Pick<AbSelection, 'range' | 'isDragging'>;
  follow: SubtitleFollow;
  lines(): readonly TimedLine[];
  duration(): number;
}

const SEEK_WINDOW = { least: 0.35, slack: 0.15 };
/** The restart guard ends this long before the pass does. */
const GUARD_MARGIN_MS = 250;
/**
 * A stretch of 0.3 s at 1x would leave a guard of 50 ms, so it gets 100.
 */
const SHORTEST_GUARD_MS = 100;
const PROGRESS_S = 0.01;
const JUMP_S = 0.5;
const BEFORE_B_S = 0.001;

/** Sends playback back to A whenever it leaves the stretch. */
export class AbPlayback {
  readonly state = reactive({ isPlaying: false, abEnabled: true });
  readonly clock: SubtitleClock;
  readonly #player: MediaPlayer;
  #isWanted = false;
  #currentTime = 0;
  #pendingSeek: PendingSeek | undefined;
  /** Until then, late reports and a late end of the pass before must not restart the loop again. */
  #loopNotBefore = 0;
  #endedDuringDrag = false;

  constructor(private readonly host: AbPlaybackHost) {
    const { player, events } = host.stage;
    this.#player = player;
    this.clock = new SubtitleClock({
      lines: host.lines,
      // The clock stands still until the player has arrived, or words would light up before their
      // sound.
      pace: () => (this.#pendingSeek ? 0 : player.state.rate),
      limit: () => (this.#loop?.end ?? Infinity) - BEFORE_B_S,
      onTick: () => void host.follow.follow(this.clock.active),
    });
    player.events.on('timeupdate', (time) => this.#onTimeUpdate(time));
    player.events.on('play', () => this.#onPlay());
    player.events.on('pause', () => this.#onPause());
    player.events.on('ended', () => this.#onEnded());
    player.events.on('error', () => this.pause());
    events.on('hidden', () => {
      this.pause();
      host.material.pause();
    });
  }

  /** It plays, or is about to. */
  get isActive(): boolean {
    return this.state.isPlaying || this.#player.state.isStarting;
  }

  /** From where it is, or from A where that is outside of the loop. */
  play(): void {
    if (this.#loop && !this.#isInStretch) this.#seekToA();
    this.#resume();
  }

  pause(): void {
    this.host.stage.fullscreen.pause.clear();
    this.#showStopped();
    // Cleared before the player is told to pause, so its late reports find nothing that is wanted
    // or awaited.
    [this.#isWanted, this.#pendingSeek, this.#loopNotBefore, this.#endedDuringDrag] = [false, undefined, 0, false];
    this.#player.pause();
  }

  async retry(): Promise<void> {
    this.#player.renew();
    // Lets Vue render what `renew()` has changed before the seek and the start.
    await nextTick();
    this.#seekToA();
    this.#resume();
  }

  cycleSpeed(): void {
    const rates = videoPlaybackRates;
    const current = rates.includes(this.#player.state.rate) ? this.#player.state.rate : 1;
    const rate = nextStep(rates, current);
    // Comes before `setRate`, while `pace` still gives the old rate for the time that has run.
    this.clock.anchorAtDisplay();
    const stretch = this.#stretch;
    // The guard was timed for the old speed: after a change from 1x to 2x it would let the player
    // run past B. With 6 s left at 1.5x it now ends after 4000 − 250 = 3750 ms.
    if (stretch && this.#isGuarded)
      this.#loopNotBefore = Date.now() + (1000 * (stretch.end - this.#currentTime)) / rate - GUARD_MARGIN_MS;
    this.#player.setRate(rate);
  }

  /** Playback that is inside the new stretch goes on undisturbed. */
  followSelection(): void {
    // Asks for the stretch and not the loop, so a new selection moves the player to A even with
    // the loop switched off.
    if (!this.#stretch || !this.#isVisible) return;
    this.#loopNotBefore = 0;
    if (!this.#isInStretch) this.#seekToA();
    if (this.#endedDuringDrag && this.#isWanted) this.#resume();
    this.#endedDuringDrag = false;
  }

  afterCancelledDrag(): void {
    if (this.#endedDuringDrag) this.followSelection();
  }

  get #isVisible(): boolean {
    return this.host.stage.visibility.isVisible;
  }

  get #isGuarded(): boolean {
    return Date.now() < this.#loopNotBefore;
  }

  /** With A as the player can seek it. */
  get #stretch(): { start: number; end: number } | undefined {
    // On Android a seek goes to a whole second: with A at 12.7 the player lands at 12. Measured
    // against 12.7 it would be outside of the stretch and be sent back again and again.
    const { range } = this.host.selection;
    return range && { start: this.#player.seekable(range.a) ?? 0, end: range.b };
  }

  get #loop(): { start: number; end: number } | undefined {
    return this.state.abEnabled ? this.#stretch : undefined;
  }

  /** Of where the player is going, if it is: a second edit may come before the first one's seek has landed. */
  get #isInStretch(): boolean {
    const [stretch, position] = [this.#stretch, this.#pendingSeek?.position ?? this.#currentTime];
    return stretch !== undefined && position >= stretch.start && position < stretch.end;
  }

  #resume(): void {
    if (!this.#isVisible) return;
    this.host.follow.resume();
    this.#isWanted = true;
    this.#player.play();
  }

  #seekToA(): void {
    const position = this.#stretch?.start;
    if (position === undefined) return;
    this.#pendingSeek = { position, issuedAt: Date.now() };
    this.clock.anchor(position, true);
    this.host.follow.reset();
    this.#player.seek(position);
  }

  #showPlaying(): void {
    this.state.isPlaying = true;
    this.clock.start(this.#pendingSeek?.position ?? this.#currentTime);
  }

  #showStopped(): void {
    this.state.isPlaying = false;
    this.clock.stop();
    this.host.follow.reset();
  }

  #onPlay(): void {
    const { stage, material } = this.host;
    stage.fullscreen.pause.clear();
    // In full screen the system's own controls can start the player without `play()`, so a start
    // there counts as wanted.
    if (stage.fullscreen.isWatched) this.#isWanted = true;
    if (!this.#isWanted || !this.#isVisible) return this.pause();
    material.play();
    this.#showPlaying();
    if (this.#loop && !this.#isInStretch) this.#seekToA();
  }

  #onPause(): void {
    this.#showStopped();
    this.host.material.pause();
    // The pause by itself leaves `#isWanted` standing; the callback takes it back.
    this.host.stage.fullscreen.pause.notePause(this.#currentTime, this.host.duration(), () => {
      this.#isWanted = false;
      // A jump ahead meanwhile has looked like playing.
      this.#showStopped();
    });
  }

  #onEnded(): void {
    // No restart while an end is still being dragged; `followSelection` or `afterCancelledDrag`
    // plays on later.
    if (this.host.selection.isDragging && this.#isWanted) {
      this.#endedDuringDrag = true;
      return this.#showStopped();
    }
    // A late end of the pass before comes after the seek to A. After a jump to the very end, the player really stands there.
    if (this.#pendingSeek || (this.#isGuarded && this.#isInStretch)) return;
    if (this.#isWanted && this.#loop) this.#restartLoop(this.#loop);
    else this.#onPause();
  }

  #hasLanded(seek: PendingSeek, time: number): boolean {
    // In a short stretch B can lie so close to A that a late report from the pass before would
    // count as the arrival.
    const isOfLastPass = time >= (this.#stretch?.end ?? Infinity) && this.#isGuarded;
    const isThere = hasLanded(seek, time, this.#player.state.rate, SEEK_WINDOW) && !isOfLastPass;
    if (!isThere && this.#isWanted) giveUpLateSeek(seek, () => this.pause());
    return isThere;
  }

  #onTimeUpdate(time: number): void {
    const seek = this.#pendingSeek;
    if (!this.#isVisible || !Number.isFinite(time) || time < 0 || (seek && !this.#hasLanded(seek, time))) return;
    const step = time - this.#currentTime;
    const expected = this.clock.secondsSinceAnchor * this.#player.state.rate;
    [this.#pendingSeek, this.#currentTime] = [undefined, time];
    // The flag marks a jump. With 2 s since the anchor at 1.5x, 3 s are expected, so a step of up
    // to 3.5 s is steady playing and a longer one a jump, as is one back by more than 0.5 s.
    this.clock.anchor(time, seek !== undefined || step < -JUMP_S || step > Math.max(1, expected + JUMP_S));
    if (this.#isWanted && step > PROGRESS_S) {
      this.host.stage.fullscreen.pause.noteProgress();
      this.#showPlaying();
    }
    const loop = this.#loop;
    const mayRestart = this.#isWanted && this.state.isPlaying && !this.host.selection.isDragging && !this.#isGuarded;
    if (loop && mayRestart && !this.#isInStretch) this.#restartLoop(loop);
  }

  #restartLoop({ start, end }: { start: number; end: number }): void {
    this.host.material.repeat();
    const passMs = (1000 * (end - start)) / this.#player.state.rate;
    // A pass of 4 s at 2x lasts 2000 ms, so time reports cannot restart it again for 1750 ms.
    this.#loopNotBefore = Date.now() + Math.max(SHORTEST_GUARD_MS, passMs - GUARD_MARGIN_MS);
    this.#seekToA();
    // Without this, the first step of the new pass would be measured from B and look like a step
    // back.
    this.#currentTime = start;
    this.#resume();
  }
}
