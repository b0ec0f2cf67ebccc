import type { RecordingLevel } from './recordingLevel';

/** What serves a take, and how. `null` is not known. */
export interface TakeCapabilities {
  /** "android", "ios" or what the phone says. */
  platform: string;
  backend: 'platform_recorder' | 'android_media_recorder';
  audioSession: 'unavailable' | 'configured' | 'external_session' | 'failed' | 'unverified';
  route:
    'unknown' | 'system' | 'external' | 'speaker' | 'speaker_default' | 'pending' | 'unavailable' | 'restore_failed';
  /** Android's number of the recording. */
  recordingSessionId: number | null;
  aec: VoiceEffectState;
  agc: VoiceEffectState;
  inputGain: { settable: boolean | null; before: number | null; after: number | null; changed: boolean };
  softwareGainEligible: boolean;
  referencePlayback: 'not_played' | 'reference_played' | 'unverified';
  recordingLevel?: RecordingLevel;
}

export interface VoiceCaptureCapabilities extends TakeCapabilities {
  active: boolean;
  /** The take is being made louder. */
  processing: boolean;
  /** A take that broke off is still being wound down: no other can begin. */
  draining: boolean;
}

interface VoiceEffectState {
  available: boolean | null;
  enabled: boolean | null;
  source: 'unverified' | 'unavailable' | 'session_existing' | 'session_requested' | 'echo_cancelled_input';
  control?: boolean;
  enableResult?: number;
  clientEnabled?: boolean;
}

const unknownEffect = (): VoiceEffectState => ({ available: null, enabled: null, source: 'unverified' });

export const newCapabilities = (platform: string): TakeCapabilities => ({
  platform,
  backend: 'platform_recorder',
  audioSession: 'unavailable',
  route: 'unknown',
  recordingSessionId: null,
  aec: unknownEffect(),
  agc: unknownEffect(),
  inputGain: { settable: null, before: null, after: null, changed: false },
  softwareGainEligible: true,
  referencePlayback: 'not_played',
});
