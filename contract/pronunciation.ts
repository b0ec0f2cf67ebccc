export type AuditStatus = 'approved' | 'pending' | 'rejected';

/** What a learner recorded of an entry. */
export interface PronunciationRow {
  id: number;
  /** Address below the origin. */
  audio_url: string;
  like_count: number;
  is_liked: boolean;
  nickname: string;
  user_id: number;
  avatar: string;
  avatar_frame_url: string;
  /** Unix seconds. */
  createtime: number;
  audit_status: AuditStatus;
  can_delete: boolean;
  is_owner: boolean;
}

/** The answer to a new recording. */
export interface RecordingAudit {
  audit_status: AuditStatus;
}

export interface PronunciationPage {
  list: PronunciationRow[];
  total: number;
}
