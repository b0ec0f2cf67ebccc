import type { UserIndexAnswer, UserRecord } from '../../../../contract/account';
import { type FieldsOf, isRecord, recordOf, wordIn } from '../../../utils/records/fields';

/** What the side menu tells of the learner. */
export interface ShownUser {
  avatar: string;
  avatarFrameUrl: string;
  nickname: string;
}

/** Reads the answer of the user record; `null` when it says nothing of a user. */
export function readShownUser(data: unknown): ShownUser | null {
  const { userinfo: user, vip } = recordOf<FieldsOf<UserIndexAnswer, 'vip'>>(data);
  if (!isRecord<UserRecord>(user)) return null;
  return {
    avatar: wordIn(user, 'avatar_full', 'avatar'),
    avatarFrameUrl:
      wordIn(user, 'avatar_frame_url') ||
      wordIn(recordOf<Pick<UserRecord, 'avatar_frame_url'>>(vip), 'avatar_frame_url'),
    nickname: wordIn(user, 'nickname', 'username'),
  };
}
