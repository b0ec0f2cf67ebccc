/*
 * Reads the shop's user from an answer that holds the record either under userinfo or at its top
 * level.
 */
import type { UserIndexAnswer, UserRecord } from '../../../../contract/account';
import { mediaOrigin } from '../../../config';
import { mediaUrl } from '../../../utils/pictures/mediaUrl';
import { type FieldsOf, recordOf, textIn } from '../../../utils/records/fields';
import { amountOf } from '../../../utils/shop/prices';

/**
 * With or without a leading slash, `a.png` ends up behind exactly one; an empty path stays empty
 * instead of becoming the bare origin.
 */
const onMediaOrigin = (path: string): string =>
  !path || /^https?:\/\//.test(path) ? path : `${mediaOrigin}/${path.replace(/^\//, '')}`;

/** Of the answer that tells the user record. */
export function readMallUser(data: unknown) {
  const answer = recordOf<FieldsOf<UserIndexAnswer, 'vip'>>(data);
  // The frame in `vip` is looked up on the outer answer, so `answer` is still needed after this.
  const user = recordOf<UserRecord>(answer.userinfo ?? answer);
  return {
    id: textIn(user, 'id', 'user_id'),
    nickname: textIn(user, 'nickname', 'username'),
    avatar: onMediaOrigin(textIn(user, 'avatar')),
    avatarFrameUrl: mediaUrl(
      textIn(user, 'avatar_frame_url') ||
        textIn(recordOf<Pick<UserRecord, 'avatar_frame_url'>>(answer.vip), 'avatar_frame_url'),
    ),
    level: amountOf(user.level),
  };
}

export type MallUser = ReturnType<typeof readMallUser>;
