import type { UserIndexAnswer, UserRecord } from '../../../contract/account';
import { platform } from '../../../platform/current';
import { apiGet } from '../../api/request/request';
import { apiBaseUrl } from '../../config';
import { readToken } from '../login/storedLogin';
import { recordOf, trimmedText, wordIn } from '../records/fields';

/** Whose name and picture stand on a share poster. */
export interface ShareProfile {
  nickname: string;
  /** Addresses, or empty. */
  avatar: string;
  avatarFrame: string;
  /** Unix seconds of the profile's last change. */
  revision: number;
}

const pictureAddress =
  /^(?:https?:\/\/[^/?#]|data:image\/(?:png|jpe?g|gif|webp);base64,|file:|blob:|wxfile:|content:)/i;

/** Empty for anything that cannot be the address of a picture. The revision makes a changed picture load anew. */
export function normalizeShareImageUrl(value: unknown, revision = 0): string {
  let url = trimmedText(value);
  if (!url || /[\u0000-\u001f\u007f\\]/.test(url)) return '';
  if (url.startsWith('//')) url = `https:${url}`;
  else if (!/^[a-z][a-z\d+.-]*:/i.test(url)) url = `${new URL(apiBaseUrl).origin}/${url.replace(/^\/+/, '')}`;
  if (!pictureAddress.test(url)) return '';
  return /^http/i.test(url) && !url.includes('?') && revision > 0 ? `${url}?profile_v=${revision}` : url;
}

/** Always asks the server: a poster must not show the name or picture of before, or of another login. */
export async function fetchShareProfile(storage = platform.storage): Promise<ShareProfile> {
  const token = readToken(storage);
  if (!token) throw new Error('share_profile_unauthenticated');
  const { data } = await apiGet('/user/index', { share_profile_t: Date.now() }, { silent: true });
  if (readToken(storage) !== token) throw new Error('share_profile_identity_changed');

  const user = recordOf<UserRecord>(recordOf<UserIndexAnswer>(data).userinfo);
  const nickname = wordIn(user, 'nickname', 'username');
  if (!nickname) throw new Error('share_profile_incomplete');
  const revision = Math.max(0, Number(user.updatetime) || 0);
  return {
    nickname,
    avatar: normalizeShareImageUrl(user.avatar_full || user.avatar, revision),
    avatarFrame: normalizeShareImageUrl(user.avatar_frame_url, revision),
    revision,
  };
}
