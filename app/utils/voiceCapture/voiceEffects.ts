/*
 * Turns on the phone's voice effects for a running recording and writes into `capabilities` what
 * came of it. `attachVoiceEffects` waits for the recording's audio session, tries both effects on
 * it and then compares them with what the recording lists; the returned function ends the waiting
 * and releases them. Failures are noted or swallowed, so the recording goes on without them.
 */
import type {
  AndroidMediaRecorder,
  AndroidSystem,
  AudioEffect,
  RecordingConfiguration,
} from '../../../platform/androidSystem';
import { quietly } from '../audio/quietly';
import type { TakeCapabilities } from './capabilities';

/** Android's echo canceller and gain control, with the types by which a recording lists them. */
const effects = [
  {
    name: 'aec',
    className: 'android.media.audiofx.AcousticEchoCanceler',
    type: '7b491460-8d4d-11e0-bd61-0002a5d5c51b',
  },
  {
    name: 'agc',
    className: 'android.media.audiofx.AutomaticGainControl',
    type: '0a8abfe0-654c-11e0-ba26-0002a5d5c51b',
  },
] as const;

const RETRY_DELAY_MS = 100;
/**
 * The first try comes at once, so the last is about 300 ms after the call.
 */
const TRIES = 4;
const MAX_LISTED_EFFECTS = 128;

/** Puts both on a running recording, as far as the phone has them. Answers the way to take them off. */
export function attachVoiceEffects(
  system: AndroidSystem,
  recorder: AndroidMediaRecorder,
  capabilities: TakeCapabilities,
): () => void {
  const attached: AudioEffect[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;

  const attach = (triesLeft: number): void => {
    const recording = recorder.getActiveRecordingConfiguration?.();
    if (!recording) {
      // It is there a moment after the start.
      if (triesLeft > 1) timer = setTimeout(() => quietly(() => attach(triesLeft - 1)), RETRY_DELAY_MS);
      return;
    }
    const session = recording.getClientAudioSessionId();
    if (!Number.isInteger(session) || session <= 0) return;
    capabilities.recordingSessionId = session;
    for (const effect of effects) attachEffect(effect, session);
    // Asked for again, as the first answer is from before the effects were attached.
    readListedEffects(recorder.getActiveRecordingConfiguration?.(), capabilities);
  };

  const attachEffect = ({ name, className }: (typeof effects)[number], session: number): void => {
    const state = capabilities[name];
    try {
      const effectClass = system.load(className);
      state.available = effectClass.isAvailable();
      const effect = state.available ? effectClass.create(session) : null;
      if (!effect) {
        state.source = 'unavailable';
        return;
      }
      attached.push(effect);
      state.source = effect.getEnabled() ? 'session_existing' : 'session_requested';
      // An effect that is already on is left as it is; another is switched on only with control
      // over it.
      if (state.source === 'session_requested') {
        state.control = effect.hasControl();
        if (state.control) state.enableResult = effect.setEnabled(true);
      }
      // Read back, because a request need not have taken effect.
      state.enabled = effect.getEnabled();
    } catch {
      state.source = 'unverified';
    }
  };

  quietly(() => attach(TRIES));
  return () => {
    clearTimeout(timer);
    // `splice(0)` empties the list, so a second call releases nothing twice.
    for (const effect of attached.splice(0)) quietly(() => effect.release());
  };
}

function readListedEffects(recording: RecordingConfiguration | null | undefined, capabilities: TakeCapabilities): void {
  const listed = recording?.getClientEffects?.();
  // Without a list `clientEnabled` stays untouched, so unknown is not taken for off.
  if (!listed) return;
  const types = listed.slice(0, MAX_LISTED_EFFECTS).map(({ type }) => type.toString().toLowerCase());
  for (const { name, type } of effects) capabilities[name].clientEnabled = types.includes(type);
}
