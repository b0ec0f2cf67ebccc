/*
 * Drives the player through the sentences of a dialogue and holds the reactive state of where it
 * is. A play runs from `#playCurrent` to `#onSentenceAudioEnd`, which counts down the repeats,
 * picks the next sentence and starts a wait, whose timer begins the following play. What play,
 * pause and seek do depends on the status together with a pending wait, so a change to one of them
 * has to consider the other. The listened material is told whenever playing starts, pauses or
 * repeats.
 */
import { reactive } from 'vue';
import { noDialogue } from '../../../utils/listen/dialogue';
import { defaultPacing } from '../../../utils/listen/followSetting';
import type { ListenedMaterial } from '../../../utils/listen/playback/listenedMaterial';
import { randomOther, type recordFlowLoopModes } from '../../../utils/listen/playback/loopModes';
import type { ReferencePlayer } from '../../../utils/listen/playback/referencePlayer';
import { type ListenSubtitleLine, stretchOf } from '../../../utils/listen/text/subtitleLine';

type SceneLoopMode = (typeof recordFlowLoopModes)[number];

/**
 * Gives the track a length while neither the player nor the subtitle times supply one.
 */
const UNKNOWN_LENGTH_S = 4;

/** Plays a dialogue sentence by sentence: each as often as asked, with a silence to speak in after every play. */
export class ScenePlayback {
  readonly state = reactive({
    dialogue: noDialogue(),
    currentIdx: 0,
    /** "playing" also holds for the silence between two plays; "paused" can be resumed where it was. */
    status: 'stopped' as 'stopped' | 'playing' | 'paused',
    /** Seconds into the current sentence. */
    playPos: 0,
    /** Of the current sentence, as the player reports it. */
    referenceDuration: 0,
    /** Between the first report of a play and its end. */
    isSpeaking: false,
    loopMode: 'list' as SceneLoopMode,
    ...defaultPacing(),
  });

  /**
   * Plays still due for the current sentence, the running one included. In single mode it is
   * Infinity, which counting down leaves unchanged.
   */
  #repeatLeft = 1;
  /** The silence after a play, and the sentence that follows it. */
  #wait: { index: number; remainingMs: number; dueAt: number } | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #drag: { resumes: boolean } | undefined;

  constructor(
    private readonly player: ReferencePlayer,
    private readonly material: ListenedMaterial,
  ) {}

  get isPlaying(): boolean {
    return this.state.status === 'playing';
  }

  get sentence(): ListenSubtitleLine | undefined {
    return this.state.dialogue.sentences[this.state.currentIdx];
  }

  /** Seconds. */
  get length(): number {
    const { startMs = 0, endMs = 0 } = this.sentence ?? {};
    return this.state.referenceDuration || (endMs > startMs ? (endMs - startMs) / 1000 : UNKNOWN_LENGTH_S);
  }

  playAudio(): void {
    const wasPaused = this.state.status === 'paused';
    this.state.status = 'playing';
    // A pause during the silence resumes its remainder; a pause during a play resumes the player.
    // If neither is possible, the sentence starts at `playPos` with its repeats counted afresh.
    if (wasPaused && this.#wait) return this.#startWait(this.#wait.index, this.#wait.remainingMs);
    if (wasPaused && this.player.resume()) return this.material.play();
    this.#resetRepeats();
    this.#playCurrent(this.state.playPos);
  }

  pausePlay(): void {
    // Comes before the check of the status, because a drag has already paused the play: a pause
    // during the drag must keep `endDrag` from resuming.
    if (this.#drag) this.#drag.resumes = false;
    if (!this.isPlaying) return;
    this.state.status = 'paused';
    this.material.pause();
    clearTimeout(this.#timer);
    // Pausing 1.5 seconds into a silence of 4 leaves 2500 ms for `playAudio`.
    if (this.#wait) this.#wait.remainingMs = Math.max(0, this.#wait.dueAt - Date.now());
    this.player.pause();
  }

  stopPlay(): void {
    this.#halt();
    this.state.playPos = 0;
    this.player.stop();
  }

  jumpTo(index: number): void {
    this.stopPlay();
    Object.assign(this.state, { currentIdx: index, referenceDuration: 0 });
  }

  setSpeed(speed: number): void {
    this.state.speed = speed;
    this.player.setSpeed(speed);
  }

  setLoopMode(mode: SceneLoopMode): void {
    this.state.loopMode = mode;
    this.#resetRepeats();
    // The silence may already lead to another sentence; single mode brings it back to the current
    // one.
    if (this.#wait && mode === 'single') this.#wait.index = this.state.currentIdx;
  }

  beginDrag(): void {
    // Read before `pausePlay`, which changes the status.
    const resumes = this.isPlaying;
    this.pausePlay();
    this.#drag = { resumes };
  }

  seek(seconds: number): void {
    // In the silence after a play, this sentence is wanted again rather than the next.
    const goesOn = this.isPlaying && this.#wait !== undefined;
    // Halting drops the wait and sets the status to "stopped", so the next `playAudio` starts from
    // the sought position instead of resuming the silence.
    if (this.#wait) this.#halt();
    this.state.playPos = seconds;
    this.player.seek(seconds);
    if (goesOn) this.playAudio();
  }

  endDrag(): void {
    const resumes = this.#drag?.resumes;
    // Cleared before playing, so that progress reports move `playPos` again.
    this.#drag = undefined;
    if (resumes) this.playAudio();
  }

  /**
   * Leaves `playPos` and the player alone, which `seek` and a failed play rely on; `stopPlay`
   * resets both.
   */
  #halt(): void {
    Object.assign(this.state, { status: 'stopped', isSpeaking: false });
    this.material.pause();
    this.#wait = undefined;
    clearTimeout(this.#timer);
  }

  #resetRepeats(): void {
    this.#repeatLeft = this.state.loopMode === 'single' ? Infinity : this.state.playCount;
  }

  #playCurrent(offsetS: number): void {
    const { state, sentence } = this;
    Object.assign(state, { playPos: offsetS, referenceDuration: 0 });
    const { audioUrl } = state.dialogue;
    const isSetUp = this.player.play(
      sentence ? stretchOf(sentence, audioUrl) : { url: audioUrl, startMs: 0, endMs: 0 },
      {
        speed: state.speed,
        offsetS,
        onProgress: (elapsed, length) => {
          if (length > 0) state.referenceDuration = length;
          // The handle stays under the finger while the player goes on reporting.
          if (!this.#drag) state.playPos = elapsed;
          state.isSpeaking = true;
        },
        onError: () => this.#halt(),
        onEnd: () => this.#onSentenceAudioEnd(),
      },
    );
    if (!isSetUp) this.stopPlay();
    else if (this.isPlaying) this.material.play();
  }

  #onSentenceAudioEnd(): void {
    const { state } = this;
    // An end reported after a pause or a stop must not start a wait.
    if (!this.isPlaying) return;
    Object.assign(state, { playPos: this.length, isSpeaking: false });
    // With a play count of 3 this goes 2, 1, 0, and only at 0 does another sentence follow.
    this.#repeatLeft -= 1;
    const next = this.#nextIndex();
    if (next === undefined) return this.stopPlay();
    if (next === state.currentIdx) this.material.repeat(state.loopMode);
    this.#startWait(next, Math.max(0, state.interval * 1000));
  }

  #nextIndex(): number | undefined {
    const { currentIdx, loopMode, dialogue } = this.state;
    const count = dialogue.sentences.length;
    if (this.#repeatLeft > 0) return currentIdx;
    // With a single sentence there is no other to draw, so random mode stops after its repeats.
    if (loopMode === 'random') return count > 1 ? randomOther(currentIdx, count) : undefined;
    // The list wraps: after index 8 of 9 sentences comes 0.
    return currentIdx + 1 < count ? currentIdx + 1 : 0;
  }

  #startWait(index: number, remainingMs: number): void {
    const wait = { index, remainingMs, dueAt: Date.now() + remainingMs };
    this.#wait = wait;
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => {
      this.#wait = undefined;
      // Read from the wait and not from the parameter, since `setLoopMode` may have changed it
      // meanwhile.
      this.state.currentIdx = wait.index;
      // Used-up repeats mean that a new round begins; otherwise the count goes on for the same
      // sentence.
      if (this.#repeatLeft <= 0) this.#resetRepeats();
      this.#playCurrent(0);
    }, remainingMs);
  }
}
