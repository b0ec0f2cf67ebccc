/*
 * Plays stretches of an audio file, each checked at its start and watched up to its end. A call to
 * play or seek becomes a pending request, which the events of the sound and a few timers carry
 * through loading, seeking and a check of the landing. It then turns into the active range,
 * playing or, without autoplay, paused. Halts and failures clear both, and a broken stream turns
 * what was going on into a new request. Changes go out through the three callbacks.
 */
import { clamp } from '../../../../contract/arithmetic';
import type { AudioContext, AudioEvents } from '../../../../platform/platform';
import { quietly } from '../../audio/quietly';
import { StallWatch } from '../../audio/stallWatch';
import type { ExamQuestion } from '../questions/examQuestion';
import type { ListeningSegment } from '../questions/listeningAudio';
import { isSameListeningUnit, type ListeningUnit, normalizeListeningUnit } from '../questions/listeningUnit';
import { unitAudioSegments } from './segments';

/**
 * `setRate` refuses any other value.
 */
export const listeningRates: readonly number[] = [0.75, 1, 1.25, 1.5, 2];

export interface ListeningState {
  playing: boolean;
  /**
   * True from the request until its seek is confirmed or given up.
   */
  loading: boolean;
  /**
   * Cleared by the next request.
   */
  error: string;
  /** The question has a unit. */
  available: boolean;
  rate: number;
}

export interface ListeningTime {
  /** From the start of the file; the others are of the unit. */
  currentMs: number;
  /**
   * Held between 0 and `durationMs`, even if the position lies outside the unit.
   */
  elapsedMs: number;
  durationMs: number;
  /**
   * In percent, from 0 to 100; 0 without a unit.
   */
  progress: number;
}

export interface ListeningSentence {
  /** -1 while none is spoken. */
  index: number;
  segment: ListeningSegment | null;
}

/**
 * While `recovering` is true no seek is issued.
 */
type Audio = AudioContext & { readonly recovering?: boolean };

interface ListeningControllerOptions {
  createAudio(): Audio;
  onState(state: ListeningState): void;
  onTime(time: ListeningTime): void;
  onSegment(sentence: ListeningSentence): void;
  /** The iOS player seeks only while it plays: it is started without a sound first. */
  iosNativePreroll: boolean;
}

/** A stretch of the file; `index` is that of its sentence, or -1. */
interface Range {
  startMs: number;
  endMs: number;
  index: number;
}

/** A range on its way to being played. */
interface RangeRequest extends Range {
  /**
   * False for a mere seek, which ends paused at the new place.
   */
  autoplay: boolean;
  /**
   * Counts the seeks issued, up to `MOST_SEEKS`.
   */
  attempts: number;
  /**
   * Keeps a second `canplay` or `play` from seeking again; a rejected landing clears it.
   */
  seekIssued: boolean;
  /** The volume to go back to, while the sound runs muted. */
  mutedFrom?: number;
  /**
   * Set by the `play` event of the muted start; on iOS the seek waits for it.
   */
  nativeStarted: boolean;
}

const NOT_READY = '本题音频暂未就绪';
const UNPLAYABLE = '音频暂时无法播放，请重试';
const TIMED_OUT = '音频加载超时，请点击播放重试';

const LOAD_TIMEOUT_MS = 10_000;
const RECOVERY_TIMEOUT_MS = 35_000;
const SEEK_CHECK_MS = 300;
/**
 * Applies to landing late. Before the start just 1 ms is allowed, or the end of the previous
 * sentence would be heard.
 */
const SEEK_TOLERANCE_MS = 200;
const MOST_SEEKS = 2;
/** A pause takes about this long to be heard. */
const STOP_AHEAD_MS = 35;
/** So close to its end, a range counts as heard. */
const END_TOLERANCE_MS = 100;

type Timer = 'seekCheck' | 'endCheck' | 'timeout';

export const createListeningController = (options: ListeningControllerOptions): ListeningController =>
  new ListeningController(options);

/** Plays the unit of a question, or one sentence of it. No sound is heard before the seek to it was seen to land. */
export class ListeningController {
  #question: ExamQuestion | null = null;
  #unit: ListeningUnit | null = null;
  #segments: ListeningSegment[] = [];
  #audio: Audio | null = null;
  /**
   * Not set together with `#active`: a range is either on its way or established.
   */
  #pending: RangeRequest | null = null;
  #active: Range | null = null;
  /**
   * What the controller means to do, which can differ from the sound's own `paused`.
   */
  #playing = false;
  #error = '';
  /**
   * In milliseconds of the file; the next `play` starts from here.
   */
  #positionMs = 0;
  #rate = 1;
  #activeIndex = -1;
  #disposed = false;
  /** Whatever ends a request clears all three, so none can fire for another. */
  readonly #timers = new Map<Timer, ReturnType<typeof setTimeout>>();
  /**
   * Runs during confirmed playback; the loading before it is limited by the `timeout` timer.
   */
  readonly #stalls = new StallWatch(
    () => this.#audio?.currentTime ?? 0,
    () => this.#fail(TIMED_OUT),
    LOAD_TIMEOUT_MS,
  );

  constructor(private readonly options: ListeningControllerOptions) {}

  /** With `preserve`, a question of the same unit leaves the playback as it is. */
  setQuestion(question: ExamQuestion | null, questionNo: number, preserve = false): void {
    const unit = normalizeListeningUnit(question, questionNo);
    const goesOn = preserve && unit && this.#unit && isSameListeningUnit(unit, this.#unit);
    // Comes before the new unit is stored, since `stop` goes back to the start of the old one.
    if (!goesOn) this.stop();
    this.#question = question;
    this.#unit = unit;
    this.#segments = unitAudioSegments(question, questionNo);
    if (!goesOn) {
      this.#positionMs = unit?.startMs ?? 0;
      this.#error = unit ? '' : NOT_READY;
    }
    // An index belongs to one list of sentences, so playback that goes on looks its sentence up in
    // the new list.
    this.#report(goesOn ? this.#sentenceAt(this.#positionMs) : -1);
  }

  play(): boolean {
    const unit = this.#unit;
    if (!unit) {
      this.#error = NOT_READY;
      this.#emitState();
      return false;
    }
    // In a unit from 12,000 to 20,000, position 19,950 starts over at 12,000 while 19,800 goes on.
    const isOver = this.#positionMs >= unit.endMs - END_TOLERANCE_MS;
    const startMs = isOver ? unit.startMs : Math.max(unit.startMs, this.#positionMs);
    return this.#request({ startMs, endMs: unit.endMs, index: -1 }, true);
  }

  playSegment({ start_ms: startMs, end_ms: endMs }: ListeningSegment, index: number): boolean {
    // Index and times must both fit the current list, so a tap on a sentence of an earlier
    // question is refused.
    const own = this.#segments[index];
    return own?.start_ms === startMs && own.end_ms === endMs && this.#request({ startMs, endMs, index }, true);
  }

  seekPercent(percent: number, autoplay = false): boolean {
    const unit = this.#unit;
    if (!unit || !Number.isFinite(percent)) return false;
    const startMs = unit.startMs + (clamp(percent, 0, 100) * unit.durationMs) / 100;
    // Within the last millisecond there is no range left, so the position is parked at the end and
    // `autoplay` has no effect.
    if (startMs < unit.endMs - 1) return this.#request({ startMs, endMs: unit.endMs, index: -1 }, autoplay);
    this.#halt(unit.endMs);
    return true;
  }

  setRate(rate: number): boolean {
    if (!listeningRates.includes(rate)) return false;
    this.#rate = rate;
    // Comes before the report, because a player that refuses the rate sets it back to 1.
    this.#applyRate();
    this.#positionMs = this.#heardMs();
    this.#report(this.#activeIndex);
    // The time left depends on the rate: 80 ms of the file last 40 ms at rate 2.
    this.#scheduleEndCheck();
    return true;
  }

  pause(): void {
    // The position is read before `#halt` clears `#playing`, after which the sound would no longer
    // be asked.
    this.#halt(this.#heardMs());
  }

  stop(): void {
    // Needs the sound to pause and unmute it, so it precedes `#release`.
    this.#cancel();
    this.#release();
    this.#halt(this.#unit?.startMs ?? 0);
  }

  dispose(): void {
    this.stop();
    this.#disposed = true;
  }

  #request(range: Range, autoplay: boolean): boolean {
    if (this.#disposed) return false;
    this.#cancel();
    quietly(() => this.#audio?.pause());
    // Set at once, so the chosen place survives a failure or a change of rate during loading.
    this.#positionMs = range.startMs;
    const request = this.#beginLoading(range, autoplay, LOAD_TIMEOUT_MS);
    return this.#attempt(UNPLAYABLE, () => {
      const audio = this.#audio ?? this.#open();
      // On iOS the `play` event leads to the seek. Elsewhere a known duration means that the file
      // is loaded and the seek can go out now; else `canplay` brings it.
      if (this.options.iosNativePreroll) {
        this.#mute(request, audio);
        audio.play();
      } else if (audio.duration > 0) this.#issueSeek();
    });
  }

  /**
   * Old timers go before the new timeout is set, or it would be cleared with them.
   */
  #beginLoading(range: Range, autoplay: boolean, timeoutMs: number, mutedFrom?: number): RangeRequest {
    const request = { ...range, autoplay, mutedFrom, attempts: 0, seekIssued: false, nativeStarted: false };
    this.#clearTimers();
    this.#pending = request;
    this.#active = null;
    this.#playing = false;
    this.#error = '';
    this.#setSentence(-1);
    this.#emitState();
    this.#after('timeout', timeoutMs, () => this.#fail(TIMED_OUT));
    return request;
  }

  #open(): Audio {
    const audio = (this.#audio = this.options.createAudio());
    // Events of a sound that was replaced or released are dropped here, so a late error cannot end
    // the current request.
    const on = <Event extends keyof AudioEvents>(event: Event, react: (payload: AudioEvents[Event]) => void) =>
      audio.on(event, (payload) => void (this.#audio === audio && react(payload)));
    audio.autoplay = false;
    quietly(() => (audio.obeyMuteSwitch = false));
    this.#applyRate();
    on('canplay', () => this.#issueSeek());
    on('seeked', () => this.#verifySeek());
    // Ordinary buffering also fires `waiting`; it is left to the stall watch.
    on('waiting', () => audio.recovering && this.#beginRecovery(audio));
    on('play', () => this.#onPlay(audio));
    // During a request a pause is part of the procedure, and one reported after the sound runs
    // again is out of date.
    on('pause', () => !this.#pending && audio.paused && this.#onSilenced());
    on('stop', () => this.#onSilenced());
    on('ended', () => this.#onEnded(audio));
    on('error', ({ errMsg }) =>
      this.#fail(errMsg === 'audio_load_timeout' ? TIMED_OUT : '音频加载失败，请点击播放重试'),
    );
    on('timeupdate', () => this.#checkPosition());
    // Set last, when all handlers are in place, so no event of the loading is missed.
    audio.src = this.#unit!.url;
    return audio;
  }

  #onPlay(audio: Audio): void {
    // A muted start was asked for and opens the way to the seek. Any other start while `#playing`
    // is false is silenced at once.
    if (this.#pending?.mutedFrom !== undefined) {
      this.#pending.nativeStarted = true;
      this.#issueSeek();
    } else if (!this.#playing) quietly(() => audio.pause());
  }

  #onSilenced(): void {
    this.#playing = false;
    this.#stalls.stop();
    this.#setSentence(-1);
    this.#emitState();
  }

  #onEnded(audio: Audio): void {
    if (!this.#playing || !this.#active) return;
    const atMs = audio.currentTime * 1000;
    // Ending within 100 ms of the range's end counts as heard. A sound that stands at the end of
    // its file but short of that means the file does not cover the range.
    if (atMs >= this.#effectiveEnd(this.#active) - END_TOLERANCE_MS) this.#halt(this.#active.endMs);
    else if (audio.duration > 0 && Math.abs(atMs - audio.duration * 1000) <= 1)
      this.#fail('音频未覆盖完整范围，请重试');
  }

  /** The stream broke and its file is being fetched. That arrives by the usual events, and is sought as for any request. */
  #beginRecovery(audio: Audio): void {
    const pending = this.#pending;
    const active = this.#playing && this.#active;
    // A request under way starts over with its own range; playback resumes from the last known
    // position. When paused there is nothing to resume.
    const range = pending ?? (active && { ...active, startMs: Math.max(active.startMs, this.#positionMs) });
    if (!range) return;
    // The volume noted earlier is handed on, since reading it from a muted sound would give 0.
    const request = this.#beginLoading(range, pending?.autoplay ?? true, RECOVERY_TIMEOUT_MS, pending?.mutedFrom);
    if (this.options.iosNativePreroll) this.#attempt(UNPLAYABLE, () => this.#mute(request, audio));
  }

  #issueSeek(): void {
    const [request, audio] = [this.#pending, this.#audio];
    if (!request || !audio || request.seekIssued || audio.recovering) return;
    if (this.options.iosNativePreroll && !request.nativeStarted) return;
    // Nothing of the range is left in the file, so it counts as heard to the end.
    if (request.startMs >= this.#effectiveEnd(request)) return this.#halt(request.endMs);
    if (audio.duration > 0 && request.startMs >= audio.duration * 1000)
      return this.#fail('音频定位超出实际时长，请重试');

    // Set before the call, because a `seeked` fired during `seek` itself is ignored unless it is
    // true.
    request.seekIssued = true;
    request.attempts += 1;
    // Not every player tells that its seek is done.
    this.#after('seekCheck', SEEK_CHECK_MS, () => this.#verifySeek());
    this.#attempt('音频定位失败，请重试', () => audio.seek(request.startMs / 1000));
  }

  #verifySeek(): void {
    const [request, audio] = [this.#pending, this.#audio];
    // Both the event and the timer lead here; whichever comes second finds no request and does
    // nothing.
    if (!request?.seekIssued || !audio) return;
    const { startMs, endMs, index, autoplay } = request;
    const atMs = audio.currentTime * 1000;
    // For a start at 12,000 this accepts 11,999 to 12,200, or less in a short range. Written as a
    // negation, it also rejects `NaN`.
    if (!(atMs >= startMs - 1 && atMs <= Math.min(startMs + SEEK_TOLERANCE_MS, endMs - 1))) {
      request.seekIssued = false;
      return request.attempts < MOST_SEEKS ? this.#issueSeek() : this.#fail('音频定位未完成，请重试');
    }

    this.#clearTimers();
    // The phone may have silenced it meanwhile, for a call.
    const isRunning = request.mutedFrom !== undefined && !audio.paused;
    // The muted sound is paused before its volume returns, or a moment of it would be heard.
    if (isRunning && !autoplay && !this.#attempt('音频暂停失败，请重试', () => audio.pause())) return;
    this.#unmute(request);
    this.#pending = null;
    // A landing 1 ms early is reported as the start itself.
    this.#positionMs = Math.max(startMs, atMs);
    this.#active = { startMs, endMs, index };
    // Precedes `play()`, whose event would otherwise be taken for an unasked start and be
    // silenced.
    this.#playing = autoplay;
    if (autoplay && !isRunning && !this.#attempt('音频播放失败，请重试', () => audio.play())) return;
    if (autoplay) this.#stalls.start();
    this.#report(index);
    this.#scheduleEndCheck();
  }

  /** A file may be a little shorter than the server says: for a unit that is the whole file, the rest is not waited for. */
  #effectiveEnd({ endMs, index }: Range): number {
    const binding = this.#question?.listening_unit?.audio_binding_level || this.#question?.audio_binding_level;
    const isWholeFile = index === -1 && this.#unit?.startMs === 0 && (binding === 'item' || binding === 'set');
    const fileMs = (this.#audio?.duration ?? 0) * 1000;
    // A unit from 0 to 60,500 ends at 60,000 with a file of 60 s. With one of 59 s the gap is
    // 1,500 ms, and 60,500 stays.
    return isWholeFile && fileMs > 0 && fileMs < endMs && endMs - fileMs < 1000 ? fileMs : endMs;
  }

  #checkPosition(): void {
    const [range, audio] = [this.#active, this.#audio];
    if (!this.#playing || !range || !audio) return;
    const atMs = audio.currentTime * 1000;
    // Something moved the sound out of its range, and going on would play what was not asked for.
    if (!Number.isFinite(atMs) || atMs < range.startMs - 1) return this.#fail('音频位置异常，请重试');
    // 35 ms of listening are 70 ms of the file at rate 2.
    if (atMs >= this.#effectiveEnd(range) - STOP_AHEAD_MS * this.#rate) return this.#halt(range.endMs);
    this.#positionMs = this.#heardMs();
    this.#setSentence(this.#sentenceAt(atMs));
    this.#emitTime();
    this.#scheduleEndCheck();
  }

  /** Players tell their time four times a second, which would let the next sentence begin. */
  #scheduleEndCheck(): void {
    if (!this.#playing || !this.#active) return;
    // With 1,000 ms left at rate 2 the result is 465, cut to 100. So the position is checked again
    // at least that often, and near the end after no less than 16 ms.
    const leftMs = (this.#effectiveEnd(this.#active) - this.#positionMs) / this.#rate - STOP_AHEAD_MS;
    this.#after('endCheck', clamp(leftMs, 16, 100), () => this.#checkPosition());
  }

  /** Silence, with the position at `positionMs`. */
  #halt(positionMs: number): void {
    this.#cancel();
    quietly(() => this.#audio?.pause());
    this.#positionMs = positionMs;
    this.#report(-1);
  }

  /** The position stays: the next start goes on from there, with a new sound context. */
  #fail(text: string): void {
    // Cancelled while the sound is still there to be unmuted; released before the report, so the
    // next request has to open a new one.
    this.#cancel();
    this.#error = text;
    this.#release();
    this.#onSilenced();
  }

  /**
   * Turns a throw of the player into a reported failure; `false` tells the caller that the request
   * is over.
   */
  #attempt(failure: string, step: () => void): boolean {
    try {
      step();
      return true;
    } catch {
      this.#fail(failure);
      return false;
    }
  }

  #cancel(): void {
    const request = this.#pending;
    this.#pending = this.#active = null;
    this.#playing = false;
    this.#clearTimers();
    if (request?.mutedFrom === undefined) return;
    // Comes before the volume returns, so the muted start stays unheard.
    quietly(() => this.#audio?.pause());
    this.#unmute(request);
  }

  #release(): void {
    const audio = this.#audio;
    // Forgotten first, so events caused by `stop` and `destroy` no longer reach the handlers.
    this.#audio = null;
    quietly(() => audio?.stop());
    quietly(() => audio?.destroy());
  }

  #mute(request: RangeRequest, audio: Audio): void {
    // Keeps the first volume noted: muting the same request twice must not store 0.
    request.mutedFrom ??= Number.isFinite(audio.volume) ? audio.volume : 1;
    audio.volume = 0;
  }

  #unmute({ mutedFrom }: RangeRequest): void {
    const audio = this.#audio;
    if (audio && mutedFrom !== undefined) quietly(() => (audio.volume = mutedFrom));
  }

  #applyRate(): void {
    try {
      if (this.#audio) this.#audio.playbackRate = this.#rate;
    } catch {
      this.#rate = 1;
    }
  }

  /** Where the unit stands. The sound knows that only while it plays: before, it may still stand where the last request left it. */
  #heardMs(): number {
    // `NaN` stands for "cannot tell" and leads to the stored position.
    const atMs = this.#playing && this.#audio ? this.#audio.currentTime * 1000 : NaN;
    if (!this.#unit || !Number.isFinite(atMs)) return this.#positionMs;
    return Math.min(this.#unit.endMs, Math.max(this.#unit.startMs, atMs));
  }

  #sentenceAt(atMs: number): number {
    // The end is exclusive: at 13,000 the sentence that starts there is found, not the one that
    // ends there. In a gap the result is -1.
    return this.#segments.findIndex(({ start_ms, end_ms }) => start_ms <= atMs && atMs < end_ms);
  }

  #after(timer: Timer, delayMs: number, step: () => void): void {
    // Each name has one timer, so setting it again replaces the earlier one.
    clearTimeout(this.#timers.get(timer));
    this.#timers.set(timer, setTimeout(step, delayMs));
  }

  #clearTimers(): void {
    this.#stalls.stop();
    for (const handle of this.#timers.values()) clearTimeout(handle);
  }

  #report(sentence: number): void {
    this.#setSentence(sentence);
    this.#emitState();
    this.#emitTime();
  }

  #setSentence(index: number): void {
    // Position checks come several times a second, but listeners hear of a sentence just when it
    // changes.
    if (index === this.#activeIndex) return;
    this.#activeIndex = index;
    this.options.onSegment({ index, segment: this.#segments[index] ?? null });
  }

  #emitState(): void {
    const [loading, available] = [this.#pending !== null, this.#unit !== null];
    this.options.onState({ playing: this.#playing, loading, error: this.#error, available, rate: this.#rate });
  }

  #emitTime(): void {
    const { startMs = 0, durationMs = 0 } = this.#unit ?? {};
    const elapsedMs = clamp(this.#positionMs - startMs, 0, durationMs);
    // A duration of 0 gives 0 here instead of a division by zero.
    const progress = durationMs && (100 * elapsedMs) / durationMs;
    this.options.onTime({ currentMs: this.#positionMs, elapsedMs, durationMs, progress });
  }
}
