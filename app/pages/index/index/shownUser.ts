import { isRecord } from '../../../utils/records/fields';
import { trimmedText } from '../../../utils/text/trimmedText';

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
    avatar: trimmedText(user['avatar_full']) || trimmedText(user['avatar']),
    avatarFrameUrl:
      trimmedText(user['avatar_frame_url']) || (isRecord(vip) ? trimmedText(vip['avatar_frame_url']) : ''),
    nickname: trimmedText(user['nickname']) || trimmedText(user['username']),
  };
}
