/*
 * Drives a media player through the timed lines of a material and keeps the reactive state that a
 * page can show: position, line, word, loop mode and share sheet. Calls such as play, pause,
 * jumpTo and seekByBar record what is wanted in #isWanted and then command the player. Its events
 * come back through the #on… handlers, which check them against that wish, and time reports also
 * against #pendingSeek, before the state follows. Seeks go through #seekTo, and repeats through
 * #restartLoop.
 */
import { markRaw, nextTick, reactive } from 'vue';
import { platform } from '../../../../platform/current';
import type { ListenedMaterial } from '../../../utils/listen/playback/listenedMaterial';
import type { videoLoopModes } from '../../../utils/listen/playback/loopModes';
import type { MediaPlayer } from '../../../utils/listen/video/mediaPlayer';
import { giveUpLateSeek, hasLanded, type PendingSeek } from '../../../utils/listen/video/seeking';
import type { TimedLine } from '../../../utils/listen/video/timedLine';
import type { VideoStage } from '../../../utils/listen/video/videoStage';
import { isWithin, lineAt, sentenceRange, type TimeRange, wordAt } from './lineTimes';

type VideoLoopMode = (typeof videoLoopModes)[number];

interface PlaybackHost {
  stage: VideoStage;
  material: ListenedMaterial;
  /** The learner is listening to a take. */
  isHeldBack(): boolean;
  /** Playing has ended by itself, or by a failure. */
  onStopped(): void;
}

interface PendingMediaSeek extends PendingSeek {
  /** A report from here on is of the pass before. */
  end: number;
}

const SEEK_WINDOW = { least: 0.75, slack: 0.25 };
const LONGEST_RESTART_GUARD_MS = 500;
/**
 * So far may a report lie before a looped line without counting as outside it: a line from 12 s is
 * restarted only by a report below 11.9 s.
 */
const EARLY_S = 0.1;
const PROGRESS_S = 0.01;

/** Plays a material line by line. What the learner wants is kept apart from what the player reports, which comes late and in any order. */
export class VideoPlayback {
  readonly state = reactive({
    subtitles: [] as TimedLine[],
    /** Seconds, as the server tells them. */
    listedDuration: 0,
    isPlaying: false,
    seekPos: 0,
    currentSubIdx: 0,
    currentWordIdx: -1,
    loopMode: 'none' as VideoLoopMode,
    showShare: false,
    /** How it played when the share sheet opened, until that is put back. */
    shareSnapshot: null as { position: number; playing: boolean } | null,
    /** Where a newly built video begins. */
    videoMountStart: 0,
  });
  readonly #player: MediaPlayer;
  /**
   * Not the same as state.isPlaying, which follows the player. #onPlay pauses again at once when
   * this is false, so play() has to set it before it calls the player.
   */
  #isWanted = false;
  /** Raised by every pause, so that a deferred step can tell that one came between. */
  #revision = 0;
  /**
   * While this is set, #accepts drops the time reports until one shows that the seek has landed.
   */
  #pendingSeek: PendingMediaSeek | undefined;
  /** Until then, late reports of the pass before must not restart the loop again. */
  #loopEarliestEndAt = 0;
  /**
   * 'endedWhileHeld' puts off what follows the end of the media until the learner lets go of the
   * bar.
   */
  #drag: 'none' | 'held' | 'endedWhileHeld' = 'none';

  constructor(private readonly host: PlaybackHost) {
    const { player, events } = host.stage;
    this.#player = player;
    player.events.on('timeupdate', (time) => this.#onTimeUpdate(time));
    player.events.on('play', () => this.#onPlay());
    player.events.on('pause', () => this.#onPause());
    player.events.on('ended', () => this.#onEnded());
    player.events.on('loaded', () => player.isPlayable && this.#restoreSharePlayback(true));
    player.events.on('error', () => {
      this.pause();
      host.onStopped();
    });
    events.on('hidden', () => {
      this.pause();
      host.material.pause();
    });
  }

  get duration(): number {
    // A player that knows no length yet gives way to the listed one. The result is 0 while neither
    // is known.
    return this.#player.state.duration || this.state.listedDuration;
  }

  /** It plays, or is about to. A pause that came from the system leaves it wanted, but not active. */
  get isActive(): boolean {
    return this.state.isPlaying || this.#player.state.isStarting || Boolean(this.state.shareSnapshot?.playing);
  }

  setLines(subtitles: TimedLine[]): void {
    // markRaw keeps Vue from wrapping every line and word in a proxy; the lines are replaced as a
    // whole.
    Object.assign(this.state, { subtitles: markRaw(subtitles), currentSubIdx: 0 });
  }

  play(): void {
    if (!this.#isAttended || this.host.isHeldBack() || !this.#player.hasSource) return;
    this.#isWanted = true;
    const range = this.#loopedLine();
    // With line looping, a position outside the line goes to its start first: for a line of 10 to
    // 14 s, 20 s becomes 10 s. A pending seek has already chosen its place.
    if (range && !this.#pendingSeek && !isWithin(range, this.state.seekPos)) this.#seekTo(range.start);
    this.#player.play();
  }

  pause(): void {
    const { state } = this;
    this.host.stage.fullscreen.pause.clear();
    this.#isWanted = false;
    this.#revision += 1;
    this.#pendingSeek = undefined;
    this.#loopEarliestEndAt = 0;
    // The end that was put off is forgotten, so letting go of the bar after a pause neither
    // repeats nor stops anything.
    if (this.#drag === 'endedWhileHeld') this.#drag = 'held';
    state.isPlaying = false;
    // A pause while the share sheet is open also means that closing it must not start the video
    // again.
    if (state.shareSnapshot) state.shareSnapshot.playing = false;
    this.#player.pause();
  }

  retry(): void {
    this.#player.renew();
    this.#unlessPausedMeanwhile(() => this.play());
  }

  seekByBar(position: number): void {
    const { state } = this;
    this.#loopEarliestEndAt = 0;
    const index = lineAt(state.subtitles, position);
    // Must come before #loopedLine, which reads the current line.
    if (index >= 0) state.currentSubIdx = index;
    const range = this.#loopedLine();
    // A gap after a looped line belongs to that line but not to its range. With a line of 10 to 14
    // s and the next from 20 s, 16 s leads back to 10 s.
    this.#seekTo(range && !isWithin(range, position) ? range.start : position);
    // Reads the seekPos that #seekTo has just written. An index of −1 gives −1.
    state.currentWordIdx = this.#wordIn(index);
  }

  setDragging(isDragging: boolean): void {
    const hasEnded = this.#drag === 'endedWhileHeld';
    this.#drag = isDragging ? 'held' : 'none';
    if (isDragging || !hasEnded) return;
    // The place where the finger lifted is told right after this.
    this.#unlessPausedMeanwhile(() => {
      if (this.#drag !== 'none' || !this.#isWanted) return;
      // A seek made on letting go replaces the end, and playing goes on from there. Without one,
      // the end takes effect now.
      if (this.#pendingSeek) this.play();
      else this.#repeatOrStop();
    });
  }

  /** Answers whether the line is current now. */
  jumpTo(index: number, plays: boolean): boolean {
    const { state } = this;
    const line = state.subtitles[index];
    if (!line || !this.#player.isPlayable || !this.#isAttended) return false;
    if (line.start === null) {
      platform.ui.toast({ title: '该句缺少播放时间，暂无法跳转' });
      return false;
    }
    this.#loopEarliestEndAt = 0;
    // Set before the seek, so that the pending seek gets the end of the new line when that line is
    // looped.
    state.currentSubIdx = index;
    this.#seekTo(line.start);
    state.currentWordIdx = 0;
    if (plays) this.play();
    return true;
  }

  setLoopMode(mode: VideoLoopMode): void {
    this.state.loopMode = mode;
    this.#loopEarliestEndAt = 0;
    const range = this.#loopedLine();
    if (mode !== 'sentence') {
      // Otherwise reports beyond the line that is no longer looped would still be refused.
      if (this.#pendingSeek) this.#pendingSeek.end = Infinity;
    } else if (!range) {
      platform.ui.toast({ title: '当前句缺少有效时间轴，暂无法整句循环' });
    } else if (this.#pendingSeek || !isWithin(range, this.state.seekPos)) {
      this.#seekTo(range.start);
    }
  }

  /** The page takes the video away meanwhile: a phone draws it over any sheet. */
  openShare(): void {
    // Taken before pause(), which would make isActive false, and stored after it, because pause()
    // clears `playing` in a stored snapshot.
    const snapshot = { position: this.#player.seekable(this.state.seekPos) ?? 0, playing: this.isActive };
    this.pause();
    // A video that is taken away no longer tells that it has paused.
    this.host.material.pause();
    Object.assign(this.state, { shareSnapshot: snapshot, showShare: true });
  }

  closeShare(): void {
    const { state } = this;
    state.showShare = false;
    if (!this.#player.hasVideo) return this.#restoreSharePlayback(true);
    state.videoMountStart = state.shareSnapshot?.position ?? state.videoMountStart;
    // The snapshot stays until 'loaded' or 'play' restores it, and time reports are ignored until
    // then. The tick lets Vue apply the closed sheet first.
    void nextTick(() => state.shareSnapshot?.playing && this.play());
  }

  get #isAttended(): boolean {
    return this.host.stage.visibility.isVisible && !this.state.showShare;
  }

  #unlessPausedMeanwhile(step: () => void): void {
    const revision = this.#revision;
    void nextTick(() => revision === this.#revision && step());
  }

  #restoreSharePlayback(mayPlay: boolean): void {
    const { shareSnapshot, showShare } = this.state;
    if (!shareSnapshot || showShare) return;
    // Cleared before the seek and the play, so that a 'play' event caused by them does not restore
    // it a second time.
    this.state.shareSnapshot = null;
    this.#seekTo(shareSnapshot.position);
    if (shareSnapshot.playing && mayPlay) this.play();
  }

  /** The current line, as the player can seek it, while it is to be repeated. */
  #loopedLine(): TimeRange | undefined {
    const { subtitles, currentSubIdx, loopMode } = this.state;
    const range = loopMode === 'sentence' ? sentenceRange(subtitles, currentSubIdx, this.duration) : undefined;
    return range && { start: this.#player.seekable(range.start) ?? 0, end: range.end };
  }

  #wordIn(index: number): number {
    const { subtitles, seekPos } = this.state;
    const range = sentenceRange(subtitles, index, this.duration);
    return range ? wordAt(subtitles[index]!, range, seekPos) : -1;
  }

  /**
   * A place that the player cannot seek changes nothing. Otherwise the state moves at once,
   * without waiting for the player to report it.
   */
  #seekTo(seconds: number): void {
    const position = this.#player.seekable(seconds);
    if (position === null) return;
    this.state.seekPos = position;
    const end = this.#loopedLine()?.end ?? Infinity;
    this.#pendingSeek = { position, end, issuedAt: Date.now() };
    this.#player.seek(position);
  }

  /**
   * Has an effect besides its answer: a report that has landed before the end of the pass clears
   * the pending seek. A seek that has not landed may be given up, which pauses, but only while
   * playing is wanted.
   */
  #accepts(time: number): boolean {
    const seek = this.#pendingSeek;
    if (!seek) return true;
    const isThere = hasLanded(seek, time, this.#player.state.rate, SEEK_WINDOW) && time < seek.end;
    if (isThere) this.#pendingSeek = undefined;
    else if (this.#isWanted) giveUpLateSeek(seek, () => this.pause());
    return isThere;
  }

  #onTimeUpdate(time: number): void {
    const { state } = this;
    if (!this.#isAttended || state.shareSnapshot || !Number.isFinite(time) || time < 0 || !this.#accepts(time)) return;
    // Compared before seekPos is overwritten. From 5 s, a report of 5.005 s is no progress, but
    // one of 5.02 s is.
    const goesOn = time > state.seekPos + PROGRESS_S && this.host.stage.fullscreen.pause.noteProgress();
    if (goesOn && this.#isWanted) state.isPlaying = true;
    state.seekPos = time;
    if (this.#drag !== 'none') return;

    const range = this.#loopedLine();
    if (range && this.#isWanted && state.isPlaying && (time >= range.end || time < range.start - EARLY_S)) {
      if (Date.now() >= this.#loopEarliestEndAt) this.#restartLoop(range);
      // Returns even when the restart guard is still running, so a late report changes neither
      // line nor word.
      return;
    }
    const index = state.loopMode === 'sentence' ? state.currentSubIdx : lineAt(state.subtitles, time);
    if (index >= 0) Object.assign(state, { currentSubIdx: index, currentWordIdx: this.#wordIn(index) });
  }

  #onPlay(): void {
    const { stage, material } = this.host;
    stage.fullscreen.pause.clear();
    // In watched fullscreen, a start that did not come through play() counts as the learner's
    // wish.
    if (stage.fullscreen.isWatched) this.#isWanted = true;
    if (!this.#isAttended || this.host.isHeldBack() || !this.#isWanted) return this.pause();
    this.state.isPlaying = true;
    material.play();
    this.#restoreSharePlayback(false);
  }

  #onPause(): void {
    const { state } = this;
    Object.assign(state, { isPlaying: false, currentWordIdx: -1 });
    this.host.material.pause();
    this.host.stage.fullscreen.pause.notePause(state.seekPos, this.duration, () => (this.#isWanted = false));
  }

  #onEnded(): void {
    const { state, duration } = this;
    const isListening = this.#isWanted && this.#isAttended;
    if (this.#drag !== 'none' && isListening) {
      state.isPlaying = false;
      this.#drag = 'endedWhileHeld';
      return;
    }
    // A seek to the very end cannot be confirmed by a report before that end, so the end itself
    // confirms it. Any other pending seek makes this event a late one, which is ignored below.
    if (duration > 0 && (this.#pendingSeek?.position ?? 0) >= duration) this.#pendingSeek = undefined;
    if (!isListening || state.shareSnapshot || this.#pendingSeek || Date.now() < this.#loopEarliestEndAt) return;
    Object.assign(state, { isPlaying: false, currentWordIdx: -1 });
    this.#repeatOrStop();
  }

  #repeatOrStop(): void {
    const { state, duration } = this;
    // Repeating the whole media needs a known length; without one, 'single' stops like 'none'.
    const range = state.loopMode === 'single' && duration > 0 ? { start: 0, end: duration } : this.#loopedLine();
    if (range) return this.#restartLoop(range);
    this.#isWanted = false;
    this.host.material.pause();
    state.seekPos = 0;
    this.host.onStopped();
  }

  #restartLoop({ start, end }: TimeRange): void {
    this.host.material.repeat(this.state.loopMode);
    // Half the time that one pass takes, in milliseconds. A line of 0.6 s at rate 1.5 gives 200
    // ms, while one of 4 s at rate 1 gives 2000 ms and is cut to 500.
    const halfPassMs = (500 * (end - start)) / this.#player.state.rate;
    this.#loopEarliestEndAt = Date.now() + Math.min(LONGEST_RESTART_GUARD_MS, halfPassMs);
    this.#seekTo(start);
    this.play();
  }
}
