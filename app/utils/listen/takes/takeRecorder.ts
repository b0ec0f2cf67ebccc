import { reactive } from 'vue';
import { clamp } from '../../../../contract/arithmetic';
import { quietly } from '../../audio/quietly';
import { removeTakeFile, type VoiceCaptureResult } from '../../voiceCapture/take';
import { createVoiceCapture, type VoiceCapture } from '../../voiceCapture/voiceCapture';

export type TakePhase = 'idle' | 'starting' | 'recording' | 'saving';

/** What a take is of, as it was at the tap that began it. */
export interface TakeRequest {
  key: string;
  /** 0 for a take that is of no single line. */
  lineId: number;
  limitMs?: number;
}

export interface LocalRecordingResult {
  /** A temporary file on this phone. */
  path: string;
  /** Seconds. */
  duration: number;
  key: string;
}

/** "dropped": the learner, or the hiding of the page, has called it off. "empty": it ended without a file. */
type TakeLoss = 'dropped' | 'unstartable' | 'failed' | 'empty';

/** What the page makes of a take: the recorder itself says nothing to the learner. */
interface TakeListeners {
  /** Whether what the learner repeats may be heard in the take. */
  isReferencePlaying(): boolean;
  onBegin?(): void;
  onStarted?(): void;
  /** The take goes on, and will count as failed unless `survivesRefusedStop`. */
  onStopRefused(): void;
  survivesRefusedStop?: boolean;
  /** Before `onSaved` or `onLost`. */
  onEnd?(): void;
  onSaved(take: LocalRecordingResult, request: TakeRequest): void;
  onLost(loss: TakeLoss, request: TakeRequest): void;
}

interface LocalRecordingSession {
  request: TakeRequest;
  capture?: VoiceCapture;
  startedAt?: number;
  stoppedAt?: number;
  failed: boolean;
}

const USUAL_LIMIT_MS = 60_000;

const limitOf = ({ limitMs = NaN }: TakeRequest): number =>
  clamp(Number.isFinite(limitMs) ? limitMs : USUAL_LIMIT_MS, 1000, 600_000);

/** The life of one take at a time: from the tap that begins it until it is saved or lost. */
export class TakeRecorder {
  /** `key` is that of the take under way. */
  readonly state = reactive({ phase: 'idle' as TakePhase, key: '' });
  #session: LocalRecordingSession | undefined;
  #isBlocked = false;

  constructor(private readonly listeners: TakeListeners) {}

  get isBusy(): boolean {
    return this.state.phase !== 'idle';
  }

  /** The microphone is opening or open. */
  get isRecording(): boolean {
    return this.state.phase === 'starting' || this.state.phase === 'recording';
  }

  /** The take is over, but the phone's recorder has not let go of it yet. */
  get isDraining(): boolean {
    return this.#session?.capture?.getCapabilities().draining ?? false;
  }

  /** The phase of the take of this key: idle while another one runs. */
  phaseOf(key: string): TakePhase {
    return this.state.key === key ? this.state.phase : 'idle';
  }

  /** The record button: begins this take, calls off one that is starting, stops one that runs. */
  toggle(request: TakeRequest): void {
    const session = this.#session;
    if (this.#isBlocked) return;
    if (!session) this.#begin(request);
    else if (this.state.phase === 'starting') this.#lose(session, 'dropped');
    else if (this.state.phase === 'recording') this.#stop(session);
  }

  /** The page is out of sight: what is being recorded is dropped, and nothing begins until `unblock`. */
  interrupt(): void {
    this.#isBlocked = true;
    if (this.#session) this.#lose(this.#session, 'dropped');
  }

  unblock(): void {
    this.#isBlocked = false;
  }

  markReferencePlayback(): void {
    this.#session?.capture?.markReferencePlayback();
  }

  #begin(request: TakeRequest): void {
    const session: LocalRecordingSession = { request, failed: false };
    this.#session = session;
    Object.assign(this.state, { phase: 'starting', key: request.key });
    this.listeners.onBegin?.();
    try {
      const capture = createVoiceCapture({ isReferencePlaying: () => this.listeners.isReferencePlaying() });
      session.capture = capture;
      capture.onStart(() => this.#onStarted(session));
      capture.onStop((result) => this.#onStopped(session, result));
      capture.onError(() => this.#lose(session, 'failed'));
      capture.start({ format: 'mp3', duration: limitOf(request), sampleRate: 16_000, numberOfChannels: 1 });
    } catch {
      this.#lose(session, 'unstartable');
    }
  }

  #onStarted(session: LocalRecordingSession): void {
    if (this.#session !== session || this.state.phase !== 'starting') return;
    this.state.phase = 'recording';
    session.startedAt = Date.now();
    this.listeners.onStarted?.();
  }

  #stop(session: LocalRecordingSession): void {
    this.state.phase = 'saving';
    session.stoppedAt = Date.now();
    try {
      session.capture?.stop();
    } catch {
      if (this.#session !== session) return;
      Object.assign(session, { failed: !this.listeners.survivesRefusedStop, stoppedAt: undefined });
      this.state.phase = 'recording';
      this.listeners.onStopRefused();
    }
  }

  #onStopped(session: LocalRecordingSession, result: VoiceCaptureResult): void {
    const path = result.tempFilePath.trim();
    const { originalTempFilePath: original, duration } = result;
    if (original && original !== path) removeTakeFile(original);
    if (!path || session.failed) {
      if (path) removeTakeFile(path);
      return this.#lose(session, path ? 'failed' : 'empty');
    }
    if (!this.#finish(session)) return;
    const { request, startedAt, stoppedAt = Date.now() } = session;
    const measured = startedAt === undefined ? 0 : Math.max(0, stoppedAt - startedAt);
    const durationMs = Number.isFinite(duration) && duration > 0 ? duration : measured;
    this.listeners.onSaved({ path, duration: durationMs / 1000, key: request.key }, request);
  }

  #lose(session: LocalRecordingSession, loss: TakeLoss): void {
    if (this.#finish(session)) this.listeners.onLost(loss, session.request);
  }

  /** `false` for a take that is over already. */
  #finish(session: LocalRecordingSession): boolean {
    if (this.#session !== session) return false;
    this.#session = undefined;
    Object.assign(this.state, { phase: 'idle', key: '' });
    quietly(() => session.capture?.dispose());
    this.listeners.onEnd?.();
    return true;
  }
}
