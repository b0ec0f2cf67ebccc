import { isRecord, recordOf, wordIn } from '../../../utils/records/fields';

/** What the side menu tells of the learner. */
export interface ShownUser {
  avatar: string;
  avatarFrameUrl: string;
  nickname: string;
}

/** Reads the answer of the user record; `null` when it says nothing of a user. */
export function readShownUser(data: unknown): ShownUser | null {
  if (!isRecord(data) || !isRecord(data['userinfo'])) return null;
  const { userinfo: user, vip } = data;
  return {
    avatar: wordIn(user, 'avatar_full', 'avatar'),
    avatarFrameUrl: wordIn(user, 'avatar_frame_url') || wordIn(recordOf(vip), 'avatar_frame_url'),
    nickname: wordIn(user, 'nickname', 'username'),
  };
}
