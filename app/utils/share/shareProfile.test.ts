/*
 * Checks how picture addresses are made fit for a poster and when a profile is refused. The
 * profile cases answer the user request on a fake phone and change its stored token to play a
 * change of login.
 */
import { expect, it } from 'vitest';
import { succeed } from '../../../platform/fake/fakePlatform';
import { newPhone } from '../../testing/openPage';
import { fetchShareProfile, normalizeShareImageUrl } from './shareProfile';

// The revision is added only to web addresses that have no query yet; one with "?w=9" and embedded
// picture data stay as they are.
it.each([
  ['//cdn.example.com/a.png', 'https://cdn.example.com/a.png?profile_v=5'],
  ['/uploads/a.png', 'http://127.0.0.1/uploads/a.png?profile_v=5'],
  ['https://cdn.example.com/a.png?w=9', 'https://cdn.example.com/a.png?w=9'],
  ['data:image/png;base64,AA==', 'data:image/png;base64,AA=='],
  ['data:text/html;base64,AA==', ''],
  ['javascript:alert(1)', ''],
  ['ftp://cdn.example.com/a.png', ''],
  ['https://cdn.example.com\\a.png', ''],
  [undefined, ''],
])('makes of the picture %s the address "%s"', (value, url) => {
  expect(normalizeShareImageUrl(value, 5)).toBe(url);
});

it('takes the name and pictures that the server has now', async () => {
  const phone = newPhone();
  // The blank nickname gives way to the username, and the text "9" becomes the number that also
  // marks the avatar's address.
  phone.answer('/user/index', {
    userinfo: { nickname: ' ', username: 'lin', avatar: 'https://a.example.com/1', updatetime: '9' },
  });
  expect(await fetchShareProfile()).toEqual({
    nickname: 'lin',
    avatar: 'https://a.example.com/1?profile_v=9',
    avatarFrame: '',
    revision: 9,
  });
});

it('gives none without a name, without a login, or for another login than asked', async () => {
  const phone = newPhone();
  phone.answer('/user/index', { userinfo: { updatetime: 9 } });
  await expect(fetchShareProfile()).rejects.toThrow('share_profile_incomplete');
  // The token changes while the request is under way, so the one read before no longer matches the
  // one read after.
  phone.answer('/user/index', () => {
    phone.platform.storage.set('token', 'token-2');
    return succeed({ userinfo: { nickname: '小林' } });
  });
  await expect(fetchShareProfile()).rejects.toThrow('share_profile_identity_changed');
  phone.platform.storage.remove('token');
  await expect(fetchShareProfile()).rejects.toThrow('share_profile_unauthenticated');
});
