/*
 * Turns a row of the pronunciation list into the recording that the page shows. Fields the server
 * leaves out get a fallback, so the page need not check for them, and the addresses of sound and
 * pictures are made ready for use here.
 */
import type { PronunciationRow } from '../../../../contract/pronunciation';
import { storedWordAudioUrl } from '../../../utils/audio/wordAudioUrl';
import { mediaUrl } from '../../../utils/pictures/mediaUrl';
import { type FieldsOf, wordIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';

/** How one learner says the word. */
export interface PronunciationRecording {
  id: number;
  audioUrl: string;
  /**
   * 0 when the count is missing or is not a number.
   */
  likes: number;
  liked: boolean;
  /**
   * The nickname, or else 用户 followed by the user id.
   */
  author: string;
  avatar: string;
  avatarFrameUrl: string;
  /** "approved" ones are heard by everybody, all others by their author alone. */
  audit: string;
  /**
   * Either sign from the server is enough, the permission or the ownership.
   */
  canDelete: boolean;
}

/**
 * A row without an audit status counts as approved.
 */
export const readRecording = (record: FieldsOf<PronunciationRow>): PronunciationRecording => ({
  id: positiveId(record.id),
  audioUrl: storedWordAudioUrl({ audio_url: wordIn(record, 'audio_url') }),
  likes: Number(record.like_count) || 0,
  liked: Boolean(record.is_liked),
  author: wordIn(record, 'nickname') || `用户${wordIn(record, 'user_id')}`,
  avatar: mediaUrl(wordIn(record, 'avatar')),
  avatarFrameUrl: mediaUrl(wordIn(record, 'avatar_frame_url')),
  audit: wordIn(record, 'audit_status') || 'approved',
  canDelete: Boolean(record.can_delete || record.is_owner),
});
