import { failureText } from '../../../platform/failure';
import type { Recorder, RecorderEvents } from '../../../platform/platform';
import { isPermissionDenial } from './permissionDenial';
import type { VoiceCaptureResult, VoiceCaptureStartOptions } from './take';

/** The phone has one recorder for all pages. A take owns it from the start until the recorder has answered its last stop. */
const ownedRecorders = new WeakSet<Recorder>();

interface PlatformTakeListeners {
  onStart(): void;
  onStop(result: VoiceCaptureResult): void;
  /** The file of a take that nobody wants any more. */
  onDiscarded(tempFilePath: string): void;
  onError(failure: RecorderEvents['error']): void;
}

/** One take on the recorder of the phone. */
export class PlatformTake {
  #phase: 'starting' | 'recording' | 'draining' | 'over' = 'starting';
  /** The recorder owes an answer to a stop. It is asked for one at a time, so that none is left over for the next take. */
  #isStopAsked = false;

  /** Throws while the recorder belongs to another take. */
  constructor(
    private readonly recorder: Recorder,
    private readonly listeners: PlatformTakeListeners,
  ) {
    if (ownedRecorders.has(recorder)) throw new Error('previous_recording_still_stopping');
    ownedRecorders.add(recorder);
    recorder.on('start', this.#hearStart);
    recorder.on('stop', this.#hearStop);
    recorder.on('error', this.#hearError);
  }

  /** Broken off, and not yet forgotten by the recorder. */
  get isDraining(): boolean {
    return this.#phase === 'draining';
  }

  start({ duration, ...options }: VoiceCaptureStartOptions): void {
    try {
      this.recorder.start({ ...options, durationMs: duration });
    } catch (failure) {
      this.#drain(isPermissionDenial(failure));
      throw failure;
    }
  }

  stop(): void {
    if (this.#isStopAsked) return;
    this.#isStopAsked = true;
    try {
      this.recorder.stop();
    } catch (failure) {
      this.#hearError({ errMsg: `stop:fail ${failureText(failure)}` });
    }
  }

  /** Nothing more is heard of it. */
  discard(): void {
    if (this.#phase !== 'over') this.#drain();
  }

  readonly #hearStart = (): void => {
    if (this.#phase !== 'starting') return;
    this.#phase = 'recording';
    this.listeners.onStart();
  };

  readonly #hearStop = ({ tempFilePath, durationMs }: RecorderEvents['stop']): void => {
    const isDiscarded = this.isDraining;
    this.#release();
    if (isDiscarded) this.listeners.onDiscarded(tempFilePath);
    else this.listeners.onStop({ tempFilePath, duration: durationMs });
  };

  readonly #hearError = (failure: RecorderEvents['error']): void => {
    if (failure.errMsg.startsWith('stop:fail')) this.#isStopAsked = false;
    if (this.isDraining) {
      if (!this.#isStopAsked) this.#release();
      return;
    }
    this.#drain(this.#phase === 'starting' && isPermissionDenial(failure));
    this.listeners.onError(failure);
  };

  /** A take that broke off may still be running: the recorder is free when it has answered a stop. */
  #drain(neverOpened = false): void {
    this.#phase = 'draining';
    if (!neverOpened) this.stop();
    else if (!this.#isStopAsked) this.#release();
  }

  #release(): void {
    this.#phase = 'over';
    ownedRecorders.delete(this.recorder);
    this.recorder.off('start', this.#hearStart);
    this.recorder.off('stop', this.#hearStop);
    this.recorder.off('error', this.#hearError);
  }
}
