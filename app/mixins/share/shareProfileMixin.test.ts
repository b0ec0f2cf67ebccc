// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { defineComponent } from 'vue';
import { offline, succeed } from '../../../platform/fake/fakePlatform';
import { newPhone, openPage, settle } from '../../testing/openPage';
import { type ShareProfileHost, shareProfileMixin } from './shareProfileMixin';

const Sheet = defineComponent({
  mixins: [shareProfileMixin],
  // Stands for an open sheet; the mixin reads it through `shareProfileHost` when a profile update
  // is announced.
  data: () => ({ visible: true }),
  computed: {
    shareProfileHost(): ShareProfileHost {
      return this;
    },
  },
  render: () => null,
});

async function openSheet() {
  const phone = newPhone();
  const named = (nickname: string) => ({ userinfo: { nickname, avatar: '/a.png', avatar_frame_url: '/f.png' } });
  phone.answer('/user/index', named('小林'));
  const page = await openPage(phone, Sheet, '/pages/learn/share-data');
  return { phone, page, sheet: page.state, named };
}

it('has the profile of now before a poster is made, and asks only when it has none', async () => {
  const { phone, sheet } = await openSheet();
  expect(await sheet.ensureShareProfileAuthority()).toBe(true);
  expect(await sheet.ensureShareProfileAuthority()).toBe(true);
  // The second call finds the profile ready and of the same token, so it sends no request.
  expect(phone.asked('/user/index')).toHaveLength(1);
  expect([sheet.shareProfileAvatarText, sheet.shareProfileLoading, phone.loading]).toEqual(['小', false, null]);

  // The stored profile still carries the earlier token and so counts as void. The reload empties
  // it before asking, which is why a failed request leaves no nickname behind.
  phone.platform.storage.set('token', 'token-2');
  phone.answer('/user/index', offline());
  expect(await sheet.ensureShareProfileAuthority()).toBe(false);
  expect([sheet.shareProfileNickname, phone.toasts]).toEqual(['', ['用户资料暂不可用，请稍后重试']]);
});

it('takes a changed profile in at once while it is seen, else when it is needed', async () => {
  const { phone, sheet, named } = await openSheet();
  await sheet.loadShareProfileAuthority();
  phone.answer('/user/index', named('大林'));
  phone.platform.events.emit('user-profile-updated');
  await settle();
  expect(sheet.shareProfileNickname).toBe('大林');
  sheet.visible = false;
  phone.platform.events.emit('user-profile-updated');
  await settle();
  // The hidden sheet only drops its profile: the requests stay at 2, one from the first load and
  // one from the update seen while visible.
  expect([sheet.shareProfileNickname, phone.asked('/user/index').length]).toEqual(['', 2]);
});

it('lets no slow answer take the place of a newer one', async () => {
  const { phone, sheet, named } = await openSheet();
  let answerFirst: () => void = () => {};
  // Holds the first answer back until `answerFirst` is called; the resolver exists only once the
  // request has been made, hence the `settle` after the load starts.
  phone.answer('/user/index', () => new Promise((resolve) => (answerFirst = () => resolve(succeed(named('旧名'))))));
  const first = sheet.loadShareProfileAuthority();
  await settle();
  // Serves the second request, while the first still hangs on its own promise.
  phone.answer('/user/index', named('新名'));
  const second = sheet.loadShareProfileAuthority();
  await settle();
  answerFirst();
  // The second load raised the generation, so the first finds itself outdated, returns `false` and
  // leaves '新名' in place.
  expect([await first, await second, sheet.shareProfileNickname]).toEqual([false, true, '新名']);
});

it('leaves out a picture that cannot be loaded, and keeps the rest', async () => {
  const { sheet } = await openSheet();
  // Needed first: without a current profile the error handlers would empty all of it instead of
  // one picture.
  await sheet.loadShareProfileAuthority();
  sheet.onShareProfileAvatarFrameError();
  expect([sheet.shareProfileAvatarFrame, sheet.shareProfileAvatar !== '']).toEqual(['', true]);
  sheet.onShareProfileAvatarError();
  // Losing both pictures leaves the profile ready, so a poster can still be made with the initial.
  expect([sheet.shareProfileAvatar, sheet.shareProfileReady]).toEqual(['', true]);
});
