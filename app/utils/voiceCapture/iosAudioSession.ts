/*
 * Puts the audio session into play-and-record for a take and answers a controller that can look
 * again or undo. The helpers that change category, input preference and gain put the way back at
 * the front of one shared `undo` list, so a throw halfway is unwound by the same `restore` the
 * caller would get. What was found goes into the caller's `capabilities` object, which `refresh`
 * later updates in place.
 */
import type { IosAudioSession } from '../../../platform/iosAudioSession';
import { quietly } from '../audio/quietly';
import type { AudioSessionController } from './sessionController';
import type { TakeCapabilities } from './capabilities';

const PLAY_AND_RECORD = 'AVAudioSessionCategoryPlayAndRecord';
const DEFAULT_MODE = 'AVAudioSessionModeDefault';
const ALLOW_BLUETOOTH = 4;
const DEFAULT_TO_SPEAKER = 8;

const BUILT_IN_OUTPUTS = ['Receiver', 'Speaker', 'BuiltInReceiver', 'BuiltInSpeaker'];
const MAX_OUTPUTS = 16;

const LOW_GAIN = 0.5;
const RAISED_GAIN = 0.65;
const GAIN_TOLERANCE = 0.01;

/** Lets the phone play and record at once, on its speaker unless something else is plugged in or paired. */
export function configureIosAudioSession(
  session: IosAudioSession,
  capabilities: TakeCapabilities,
): AudioSessionController | undefined {
  /** The ways back, the last change first. */
  const undo: (() => void)[] = [];
  // `splice(0)` empties the list as it hands it over, so a second call finds nothing to undo.
  const restore = (): void => undo.splice(0).forEach(quietly);
  const refresh = (): void => refreshState(session, capabilities);
  try {
    // Read before the category changes, because play-and-record can itself move the output.
    const isBuiltIn = hasBuiltInOutputsOnly(session);
    // The options are bit flags: 4 | 8 makes 12.
    usePlayAndRecord(session, isBuiltIn ? ALLOW_BLUETOOTH | DEFAULT_TO_SPEAKER : ALLOW_BLUETOOTH, undo);
    preferEchoCancelledInput(session, capabilities, undo);
    session.setActive(true);
    raiseInputGain(session, capabilities, undo);
    // Set before `refresh`, which replaces it when the session cannot be read.
    capabilities.route = isBuiltIn ? 'speaker_default' : 'system';
    refresh();
    return { refresh, restore };
  } catch {
    restore();
    capabilities.audioSession = 'failed';
    return undefined;
  }
}

function hasBuiltInOutputsOnly(session: IosAudioSession): boolean {
  try {
    const outputs = session.outputPortTypes();
    const isReadable = outputs.length > 0 && outputs.length <= MAX_OUTPUTS;
    // `every` is true of an empty list, so without the length check no outputs at all would count
    // as built in.
    return isReadable && outputs.every((type) => BUILT_IN_OUTPUTS.includes(type));
  } catch {
    return false;
  }
}

function usePlayAndRecord(session: IosAudioSession, options: number, undo: (() => void)[]): void {
  const category = session.category();
  const mode = session.mode();
  const formerOptions = session.categoryOptions?.();
  // Listed before the first change, so that a throw from `setCategory` is undone too.
  undo.unshift(
    // Not every mode goes with every category.
    () => session.setMode(DEFAULT_MODE),
    () => session.setCategory(category, formerOptions),
    () => session.setMode(mode),
  );
  session.setCategory(PLAY_AND_RECORD, options);
  session.setMode(DEFAULT_MODE);
}

function preferEchoCancelledInput(session: IosAudioSession, { aec }: TakeCapabilities, undo: (() => void)[]): void {
  aec.available = session.isEchoCancelledInputAvailable?.() ?? false;
  // Only a plain `false` goes on: a session that already prefers it, or cannot tell, is left
  // alone.
  if (!aec.available || session.prefersEchoCancelledInput?.() !== false) return;
  undo.unshift(() => session.setPrefersEchoCancelledInput?.(false));
  session.setPrefersEchoCancelledInput?.(true);
}

function raiseInputGain(session: IosAudioSession, { inputGain }: TakeCapabilities, undo: (() => void)[]): void {
  const before = session.inputGain();
  Object.assign(inputGain, { settable: session.isInputGainSettable(), before, after: before });
  if (!inputGain.settable || before >= LOW_GAIN) return;
  session.setInputGain(RAISED_GAIN);
  const raised = session.inputGain();
  Object.assign(inputGain, { after: raised, changed: raised > before });
  // From 0.3 raised to 0.65, a gain still at 0.65 goes back to 0.3, but one found at 0.8 stays.
  undo.unshift(() => {
    // Unless somebody else has changed it since.
    if (Math.abs(session.inputGain() - raised) <= GAIN_TOLERANCE) session.setInputGain(before);
  });
}

function refreshState(session: IosAudioSession, capabilities: TakeCapabilities): void {
  const { aec, inputGain } = capabilities;
  try {
    aec.enabled = aec.available === true && session.isEchoCancelledInputEnabled?.() === true;
    aec.source = aec.enabled ? 'echo_cancelled_input' : 'unavailable';
    const isAsSet = session.category() === PLAY_AND_RECORD && session.mode() === DEFAULT_MODE;
    capabilities.audioSession = isAsSet ? 'configured' : 'unverified';
    if (inputGain.settable) inputGain.after = session.inputGain();
  } catch {
    capabilities.route = 'unavailable';
  }
}
