/*
 * Runs one take at a time through asking, recording and saving, and tells the page the outcome by
 * events. `start` either opens the platform recorder at once or first asks for the purpose and, on
 * Android, for the microphone; then Android's own recorder is tried, with the platform recorder as
 * the fallback. `#state` keeps takes from overlapping, and `#generation` makes answers that arrive
 * after a stop or dispose count for nothing. Takes of both kinds end through `#endTake`, and an
 * Android take then passes through `finishTake` before its stop event.
 */
import { clamp } from '../../../contract/arithmetic';
import { platform as currentPlatform } from '../../../platform/current';
import type { AndroidSystem } from '../../../platform/androidSystem';
import type { Platform } from '../../../platform/platform';
import { quietly } from '../audio/quietly';
import { showPermissionDeniedDialog, showPermissionPurposeDialog } from '../permissions/purposeDialogs';
import { type AndroidTake, startAndroidMediaRecorder } from './android/androidTake';
import { configureAudioSession } from './audioSession';
import { newCapabilities, type TakeCapabilities, type VoiceCaptureCapabilities } from './capabilities';
import { finishTake } from './finishTake';
import { isPermissionDenial } from './permissionDenial';
import { PlatformTake } from './platformTake';
import { prepareRecordingLevel } from './recordingLevel';
import type { AudioSessionController } from './sessionController';
import { removeTakeFile, type VoiceCaptureResult, type VoiceCaptureStartOptions } from './take';

export interface VoiceCaptureOptions {
  platform?: Platform;
  /** Tells the learner what the microphone is for. `false` ends the take before it begins. */
  requestPermissionPurpose?: () => Promise<boolean>;
  /** Whether the page plays what the learner repeats. A take over which it may be heard is not made louder. */
  isReferencePlaying?: () => boolean;
  prepareRecordingLevel?: typeof prepareRecordingLevel;
}

interface VoiceCaptureEvents {
  start: { capabilities: VoiceCaptureCapabilities };
  stop: VoiceCaptureResult;
  /** `failureText` reads it. */
  error: unknown;
}

type Listener<E extends keyof VoiceCaptureEvents> = (payload: VoiceCaptureEvents[E]) => void;

const MICROPHONE = 'android.permission.RECORD_AUDIO';
/**
 * A reference that starts and ends between two polls goes unseen here; `markReferencePlayback`
 * lets the page tell of it directly.
 */
const REFERENCE_POLL_MS = 400;
const DEFAULT_DURATION_MS = 60_000;

/** Why no take can begin now. */
const refusals = {
  disposed: 'recorder_disposed',
  draining: 'previous_recording_still_stopping',
  processing: 'recording_still_saving',
  active: 'recording_already_started',
  pending: 'recording_already_started',
} as const;

export const createVoiceCapture = (options?: VoiceCaptureOptions): VoiceCapture => new VoiceCapture(options);

/** Records one voice at a time for a page, on whichever recorder of the phone does it best. */
export class VoiceCapture {
  readonly #platform: Platform;
  readonly #requestPurpose: (() => Promise<boolean>) | undefined;
  readonly #isReferencePlaying: (() => boolean) | undefined;
  readonly #prepareRecordingLevel: typeof prepareRecordingLevel;
  readonly #listeners: { [E in keyof VoiceCaptureEvents]: Set<Listener<E>> } = {
    start: new Set(),
    stop: new Set(),
    error: new Set(),
  };

  #state: 'idle' | Exclude<keyof typeof refusals, 'draining'> = 'idle';
  /** Rises whenever what is under way is given up: answers that come later are not for the take they were asked for. */
  #generation = 0;
  #capabilities: TakeCapabilities;
  /**
   * Kept after the take has ended, because `#visibleState` still asks it whether it is draining.
   */
  #platformTake: PlatformTake | undefined;
  #androidTake: AndroidTake | undefined;
  #session: AudioSessionController | undefined;
  #limitTimer: ReturnType<typeof setTimeout> | undefined;
  #referenceTimer: ReturnType<typeof setInterval> | undefined;

  constructor({
    platform = currentPlatform,
    requestPermissionPurpose = platform.native && (() => showPermissionPurposeDialog('microphone', platform)),
    isReferencePlaying,
    prepareRecordingLevel: prepareLevel = prepareRecordingLevel,
  }: VoiceCaptureOptions = {}) {
    this.#platform = platform;
    this.#requestPurpose = requestPermissionPurpose;
    this.#isReferencePlaying = isReferencePlaying;
    this.#prepareRecordingLevel = prepareLevel;
    this.#capabilities = this.#newCapabilities();
  }

  /** Throws when no take can begin now. What goes wrong later is told as an error event. */
  start(options: VoiceCaptureStartOptions = {}): void {
    const state = this.#visibleState();
    if (state !== 'idle') throw new Error(refusals[state]);
    this.#capabilities = this.#newCapabilities();
    this.#probeReference();
    const generation = ++this.#generation;
    if (!this.#requestPurpose) {
      this.#startPlatformTake(options);
      return;
    }
    this.#state = 'pending';
    void this.#askAndStart(options, this.#requestPurpose, () => this.#generation === generation);
  }

  /** The outcome is told as a stop or error event. */
  stop(): void {
    if (this.#state === 'pending') {
      // `#askAndStart` may be waiting for an answer; with the number changed, its next
      // `isCurrent()` is false and no recorder starts.
      this.#generation++;
      this.#state = 'idle';
      this.#emit('error', new Error('recording_stopped_before_start'));
    } else if (this.#androidTake) {
      this.#stopAndroidTake(this.#androidTake);
    } else if (this.#state === 'active') {
      this.#platformTake?.stop();
    }
  }

  /** Drops what is being recorded. Nothing is heard of it any more. */
  dispose(): void {
    if (this.#state === 'disposed') return;
    this.#generation++;
    for (const listeners of Object.values(this.#listeners)) listeners.clear();
    quietly(() => this.#androidTake?.stop());
    // The path must be read before `#endTake`, which forgets the Android take.
    this.#removeFile(this.#androidTake?.filePath);
    this.#platformTake?.discard();
    this.#endTake();
    // Last, because `#endTake` sets the state to `idle`, in which a new take could begin.
    this.#state = 'disposed';
  }

  onStart(listener: Listener<'start'>): void {
    this.#listeners.start.add(listener);
  }
  offStart(listener: Listener<'start'>): void {
    this.#listeners.start.delete(listener);
  }
  onStop(listener: Listener<'stop'>): void {
    this.#listeners.stop.add(listener);
  }
  offStop(listener: Listener<'stop'>): void {
    this.#listeners.stop.delete(listener);
  }
  onError(listener: Listener<'error'>): void {
    this.#listeners.error.add(listener);
  }
  offError(listener: Listener<'error'>): void {
    this.#listeners.error.delete(listener);
  }

  /** What the learner repeats is heard in this take. */
  markReferencePlayback(): void {
    // `processing` counts too: `finishTake` is given `isMarked`, which reads the mark at the time
    // of the call.
    if (['pending', 'active', 'processing'].includes(this.#state)) this.#mark('reference_played');
  }

  getCapabilities(): VoiceCaptureCapabilities {
    const state = this.#visibleState();
    // A copy, so that a page cannot change the record which the running take still writes to.
    // While `pending`, all three flags are false.
    return structuredClone({
      ...this.#capabilities,
      active: state === 'active',
      processing: state === 'processing',
      draining: state === 'draining',
    });
  }

  async #askAndStart(
    options: VoiceCaptureStartOptions,
    requestPurpose: () => Promise<boolean>,
    isCurrent: () => boolean,
  ): Promise<void> {
    const { android, resolvePath } = this.#platform.native ?? {};
    try {
      // The page has put itself in order before anybody is asked.
      await Promise.resolve();
      if (!isCurrent()) return;
      if (!(await requestPurpose())) throw new Error('microphone_purpose_cancelled');
      // Each wait may outlast the take, so the number is compared again after it.
      if (!isCurrent()) return;
      if (!android || !resolvePath) {
        this.#startPlatformTake(options);
        return;
      }
      await requestMicrophone(android);
      if (isCurrent()) this.#startAndroidTake(android, resolvePath, options);
    } catch (failure) {
      if (isCurrent()) this.#fail(failure);
    }
  }

  #startPlatformTake(options: VoiceCaptureStartOptions): void {
    this.#state = 'idle';
    const take = new PlatformTake(this.#platform.media.recorder, {
      onStart: () => {
        this.#emitStart();
        this.#session?.refresh();
      },
      onStop: (result) => {
        this.#endTake();
        this.#emit('stop', result);
      },
      onDiscarded: (path) => this.#removeFile(path),
      onError: (failure) => this.#fail(failure),
    });
    this.#platformTake = take;
    this.#capabilities.backend = 'platform_recorder';
    this.#session = configureAudioSession(this.#platform.native, this.#capabilities);
    // Set before `take.start`, so that an `onStart` called from within it already reports `active:
    // true`.
    this.#state = 'active';
    try {
      take.start(options);
    } catch (failure) {
      this.#endTake();
      // Reaches the caller of `start` when nothing had to be asked, and otherwise the catch in
      // `#askAndStart`, which turns it into an error event.
      throw failure;
    }
  }

  #startAndroidTake(
    system: AndroidSystem,
    resolvePath: (path: string) => string,
    options: VoiceCaptureStartOptions,
  ): void {
    this.#capabilities.backend = 'android_media_recorder';
    this.#session = configureAudioSession(this.#platform.native, this.#capabilities);
    let take: AndroidTake;
    try {
      take = startAndroidMediaRecorder(system, resolvePath, options, () => {
        // Once `#endTake` has cleared `#androidTake`, a late report is ignored, so a stopped take
        // does not also fail.
        if (this.#androidTake) this.#fail(new Error('native_recording_failed'));
      });
    } catch {
      // The plain recorder does not depend on what is missing here.
      this.#endTake();
      this.#startPlatformTake(options);
      return;
    }
    this.#androidTake = take;
    this.#state = 'active';
    // The limit goes through the same `stop` as the page's own, so a take that runs into it is
    // saved and told as usual.
    this.#limitTimer = setTimeout(() => this.stop(), limitMs(options.duration));
    this.#emitStart();
    // A listener may have ended it.
    if (this.#androidTake !== take) return;
    take.listen(this.#capabilities);
    // Begun after the check above: an interval set for a take already ended would miss the
    // `#endTake` that clears it.
    this.#referenceTimer = setInterval(() => this.#probeReference(), REFERENCE_POLL_MS);
  }

  #stopAndroidTake(take: AndroidTake): void {
    // Catches a reference that began since the last poll, up to 400 ms ago.
    this.#probeReference();
    try {
      const ended = take.stop();
      this.#endTake();
      // After `#endTake`, which sets `idle`; `processing` keeps `start` refusing until the file is
      // ready.
      this.#state = 'processing';
      void this.#handOver({ tempFilePath: take.filePath, ...ended });
    } catch (failure) {
      this.#fail(failure);
    }
  }

  async #handOver(take: Parameters<typeof finishTake>[0]): Promise<void> {
    // While the state is `processing` only `dispose` changes the number, as `start` refuses and
    // `stop` does nothing.
    const generation = this.#generation;
    const isCancelled = (): boolean => this.#generation !== generation;
    const result = await finishTake(take, {
      isMarked: () => this.#capabilities.referencePlayback !== 'not_played',
      isCancelled,
      prepareRecordingLevel: this.#prepareRecordingLevel,
    });
    if (isCancelled()) {
      // `dispose` no longer knew of the file, since `#endTake` had forgotten the take, so both
      // paths are removed here.
      this.#removeFile(result.tempFilePath);
      this.#removeFile(result.originalTempFilePath);
      return;
    }
    // State and level are set before the event, so a stop listener can read them or start the next
    // take at once.
    this.#state = 'idle';
    this.#capabilities.recordingLevel = result.level;
    this.#emit('stop', result);
  }

  /** Gives back all that the phone lent for it. */
  #endTake(): void {
    this.#state = 'idle';
    clearTimeout(this.#limitTimer);
    clearInterval(this.#referenceTimer);
    this.#androidTake?.release();
    this.#androidTake = undefined;
    this.#session?.restore();
    this.#session = undefined;
  }

  #fail(failure: unknown): void {
    // Before `#endTake`, while the path is still known. A platform take has no path here; its file
    // comes through `onDiscarded`.
    this.#removeFile(this.#androidTake?.filePath);
    this.#endTake();
    if (this.#platform.native && isPermissionDenial(failure)) void showPermissionDeniedDialog(this.#platform);
    this.#emit('error', failure);
  }

  /** Nobody hears of it any more. */
  #removeFile(path: string | undefined): void {
    if (path) removeTakeFile(path, this.#platform);
  }

  #probeReference(): void {
    // The first mark stands against later polls: `unverified` is changed to `reference_played`
    // only by `markReferencePlayback`.
    if (this.#capabilities.referencePlayback !== 'not_played') return;
    let isPlaying: boolean | undefined;
    quietly(() => (isPlaying = this.#isReferencePlaying?.()));
    // Only a plain `false` leaves the take unmarked. No callback, or one that throws, leaves
    // `isPlaying` undefined and gives `unverified`; `true` gives `reference_played`.
    if (isPlaying !== false) this.#mark(isPlaying ? 'reference_played' : 'unverified');
  }

  #mark(referencePlayback: 'reference_played' | 'unverified'): void {
    // The take stays ineligible for software gain, since nothing here sets it back before the next
    // `start` renews the capabilities.
    Object.assign(this.#capabilities, { referencePlayback, softwareGainEligible: false });
  }

  #newCapabilities(): TakeCapabilities {
    const { native, device } = this.#platform;
    return newCapabilities((native?.os ?? device.systemInfo().platform).toLowerCase());
  }

  #visibleState() {
    return this.#state === 'idle' && this.#platformTake?.isDraining ? 'draining' : this.#state;
  }

  #emitStart(): void {
    this.#emit('start', { capabilities: this.getCapabilities() });
  }

  #emit<E extends keyof VoiceCaptureEvents>(event: E, payload: VoiceCaptureEvents[E]): void {
    // Goes over a copy, so a listener that removes itself or adds another does not change the
    // round under way; one that throws is logged and the rest still hear the event.
    for (const listener of [...this.#listeners[event]]) {
      try {
        listener(payload);
      } catch (error) {
        console.error('[voice-capture] 录音回调异常', 'utils/voiceCapture', error);
      }
    }
  }
}

async function requestMicrophone(system: AndroidSystem): Promise<void> {
  const answers = await system.requestPermissions?.([MICROPHONE]);
  // A system without `requestPermissions` gives no answers, and the take goes on as if it were
  // allowed.
  if (answers && [...answers.denied, ...answers.deniedForGood].includes(MICROPHONE))
    throw new Error('microphone_permission_denied');
}

/**
 * `||` sends 0 and a missing duration to 60,000 ms; 300 is raised to 1000 and 900,000 lowered to
 * 600,000.
 */
const limitMs = (duration?: number): number => clamp(duration || DEFAULT_DURATION_MS, 1000, 600_000);
