/*
 * Keeps one storage entry for each exam session, telling how far its recordings were heard. A
 * question is first reduced to the identity of its recording, and under that identity a checkpoint
 * is read or saved. Saving reads the stored tracks again, merges one into them and writes the
 * whole entry back.
 */
import { platform } from '../../../../platform/current';
import { type Fields, type FieldsOf, isRecord, parsed, recordOf, wordIn } from '../../records/fields';
import { nonNegative } from '../../records/numbers';
import { safeGetStorage, safeSetStorage } from '../../storage/safeStorage';
import { codeOf, firstNumber } from '../questions/itemFields';
import type { QuestionFields } from '../questions/questionFields';

/** How far one recording of a session was heard on this phone, in seconds. */
interface AudioCheckpoint {
  /**
   * A later save with `false` does not take it back.
   */
  completed: boolean;
  /** The furthest that was reached: it never goes back. */
  position: number;
  /**
   * A save that brings none keeps the stored one.
   */
  duration: number;
}

/** Of one session, by the identity of the recording. */
export interface StoredCheckpoints {
  version: 1;
  /**
   * `updatedAt` is in milliseconds, unlike the seconds beside it, and serves to order the tracks.
   */
  tracks: Record<string, AudioCheckpoint & { updatedAt: number }>;
}

/**
 * Bounds the entry of a session; the tracks saved longest ago are dropped first.
 */
const MOST_TRACKS = 96;

/** Equal for questions that are heard in one recording; empty for a question without sound. */
export function audioIdentityOf(question: unknown): string {
  const item: FieldsOf<QuestionFields, 'item_id'> = recordOf(question);
  // "/a.mp3?x=1" becomes "/a.mp3", so a changed query does not make another recording.
  const url = wordIn(item, 'audio', 'audio_url').replace(/[?#].*/s, '');
  if (!url) return '';
  const attachment = firstNumber(item.audio_attachment_id);
  const itemId = firstNumber(item.question_item_id, item.item_id);
  const binding = codeOf(item.audio_binding_level) || 'attachment';
  // Item 7 with attachment 3 gives "item:7:attachment:3" when bound to the item; other bindings
  // leave the item out.
  const owner = binding === 'item' && itemId > 0 ? `item:${itemId}:attachment` : binding;
  return wordIn(item, 'audio_identity') || (attachment > 0 ? `${owner}:${attachment}` : `audio|${url}`);
}

export const AUDIO_CHECKPOINT_PREFIX = 'exam_listening_audio_v1_';

/**
 * A blank session id gives an empty key, which readers and writers take as nothing stored.
 */
export const audioCheckpointKey = (sessionId: string): string =>
  sessionId.trim() && AUDIO_CHECKPOINT_PREFIX + sessionId.trim();

/**
 * Takes the entry as an object or as JSON text.
 */
function readTracks(sessionId: string): Fields {
  const key = audioCheckpointKey(sessionId);
  const stored = key && safeGetStorage(platform.storage, key);
  const { tracks } = recordOf<StoredCheckpoints>(typeof stored === 'string' ? parsed(stored) : stored);
  return isRecord(tracks) ? tracks : {};
}

export function readAudioCheckpoint(sessionId: string, identity: string): AudioCheckpoint {
  const { completed, position, duration } = recordOf<AudioCheckpoint>(readTracks(sessionId)[identity]);
  return { completed: completed === true, position: nonNegative(position), duration: nonNegative(duration) };
}

/** A storage that fails does not trouble the playback. */
export function saveAudioCheckpoint(sessionId: string, identity: string, patch: Partial<AudioCheckpoint>): void {
  const key = audioCheckpointKey(sessionId);
  if (!key || !identity) return;
  const before = readAudioCheckpoint(sessionId, identity);
  // Sticky: either side being completed is enough.
  const completed = before.completed || patch.completed === true;
  const duration = nonNegative(patch.duration ?? before.duration);
  // A completed track of 180 s stands at 180 even without a position in the patch. Otherwise the
  // larger wins: 90 stored and 40 patched stays 90.
  const position = completed && duration > 0 ? duration : Math.max(before.position, nonNegative(patch.position));

  const tracks = { ...readTracks(sessionId), [identity]: { completed, position, duration, updatedAt: Date.now() } };
  const updatedAt = (track: unknown): number =>
    firstNumber(recordOf<StoredCheckpoints['tracks'][string]>(track).updatedAt);
  // Newest first, so the cut below spares the track just saved.
  const newest = Object.entries(tracks).sort(([, one], [, other]) => updatedAt(other) - updatedAt(one));
  safeSetStorage(platform.storage, key, { version: 1, tracks: Object.fromEntries(newest.slice(0, MOST_TRACKS)) });
}

export const markAudioCompleted = (sessionId: string, identity: string, duration: number): void =>
  saveAudioCheckpoint(sessionId, identity, { completed: true, duration });
