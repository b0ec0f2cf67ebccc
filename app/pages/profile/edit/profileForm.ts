import type { UserInfo } from '../../../../contract/account';
import { type FieldsOf, textIn } from '../../../utils/records/fields';

export interface ProfileForm {
  /** As the server tells it, or the file of a picture that was just picked. */
  avatar: string;
  nickname: string;
  bio: string;
  goal: string;
  /** 0 not said, 1 male, 2 female. */
  gender: 0 | 1 | 2;
  birthday: string;
}

export function readProfileForm(user: FieldsOf<UserInfo>): ProfileForm {
  const gender = Number(user.gender);
  const birthday = textIn(user, 'birthday').slice(0, 10);
  return {
    avatar: textIn(user, 'avatar_full', 'avatar'),
    nickname: textIn(user, 'nickname', 'username'),
    bio: textIn(user, 'bio'),
    goal: textIn(user, 'learning_goal'),
    gender: gender === 1 || gender === 2 ? gender : 0,
    birthday: birthday.startsWith('0000') ? '' : birthday,
  };
}

/** Whether it names a file of this phone, which the server has not seen yet. */
export function isLocalAvatar(avatar: string): boolean {
  if (/^(file:|blob:|wxfile:|data:|content:|http:\/\/tmp)/i.test(avatar)) return true;
  return avatar !== '' && !/^(\/?(uploads|assets)\/|[a-z][a-z\d+.-]*:)/i.test(avatar);
}
