// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { newApp, type TestApp } from '../../../testing/openApp';

const EDIT = '/pages/profile/edit';
/**
 * Every field has a value, so a save that drops one the user didn't touch shows up in the
 * comparison.
 */
const PROFILE = {
  nickname: '小林',
  avatar: '',
  bio: '你好',
  learning_goal: '过N3',
  gender: 2,
  birthday: '1999-04-05',
} as const;

/**
 * Reads the record from the server itself, so the tests see what was saved and not what the page
 * displays.
 */
const profileOf = (app: TestApp) => app.server.house.accounts.userInfo(app.learner.id);

async function withProfile(): Promise<TestApp> {
  const app = await newApp();
  await app.learner.post('/user/profile', PROFILE);
  app.logIn(app.learner);
  return app;
}

/**
 * The picked file has a blob: address, which counts as a file of the phone and has to be uploaded
 * on saving.
 */
async function pickPicture(app: TestApp): Promise<void> {
  app.phone.platform.files.chooseImages = async () => ({ paths: ['blob:picked'] });
  await app.tap('头像');
}

it('saves a new picture, name and birthday, tells the other pages, and goes back', async () => {
  const app = await withProfile();
  const told: unknown[] = [];
  app.phone.platform.events.on('user-profile-updated', (profile) => told.push(profile));
  await app.open(EDIT);
  await pickPicture(app);
  // A name of spaces counts as empty, and the save stops at the toast.
  await app.fill('昵称', '  ');
  await app.tap('保存');
  expect(app.phone.toasts).toEqual(['请输入昵称']);
  await app.fill('昵称', ' 林同学 ');
  await app.tap('男');
  // Has to be queued before the tap, which opens the picker and takes it.
  app.phone.pickerAnswers.push(['2001', '02', '03']);
  await app.tap('生日');
  await app.tap('保存');

  // The avatar must be the address the server gave the upload, not the blob: one. Laid over the
  // profile, these fields leave bio and goal to be checked as unchanged.
  const changed = {
    nickname: '林同学',
    gender: 1,
    birthday: '2001-02-03',
    avatar: expect.stringContaining('/uploads/'),
  };
  expect(profileOf(app)).toMatchObject({ ...PROFILE, ...changed });
  expect(app.storage.get('userInfo')).toMatchObject(changed);
  expect(told).toMatchObject([{ nickname: '林同学' }]);
  // The way back comes a moment after the save, so the time has to be moved on.
  await app.pass({ ms: 1200 });
  expect(app.address()).toBe('/pages/index/index');

  const { avatar } = profileOf(app);
  await app.open(EDIT);
  await app.tap('保存');
  // A second save without a new picture uploads nothing: the count stays at 1 and the address is
  // the same.
  expect([profileOf(app).avatar, app.phone.uploads.length]).toEqual([avatar, 1]);
});

it('saves nothing before the profile is loaded, and a late load keeps what was typed', async () => {
  const app = await withProfile();
  await app.open('/pages/index/index');
  app.network.fail('/user/index');
  await app.open(EDIT);
  expect(app.text()).toContain('资料加载失败，点击重试');
  await app.fill('昵称', '林同学');
  // Without a loaded profile this tap loads it instead of saving, so the server's record is still
  // the old one. The typed name outlives that load, and the next tap saves it.
  await app.tap('保存');
  expect(app.text()).not.toContain('资料加载失败');
  expect(app.phone.toasts.at(-1)).toBe('资料未加载，请重试');
  expect(profileOf(app)).toMatchObject(PROFILE);
  await app.tap('保存');
  expect(profileOf(app)).toMatchObject({ ...PROFILE, nickname: '林同学' });
});

it('keeps what another phone has saved meanwhile', async () => {
  const app = await withProfile();
  await app.open(EDIT);
  // Changes the bio after the form was filled. The form still holds the old one, which must not be
  // written back, since just the name was edited here.
  await app.learner.post('/user/profile', { ...PROFILE, bio: '在另一台手机上写的' });
  await app.fill('昵称', '林同学');
  await app.tap('保存');
  expect(profileOf(app)).toMatchObject({ nickname: '林同学', bio: '在另一台手机上写的' });
});

it('is filled also when the page below has just stored a newer record', async () => {
  const app = await withProfile();
  // Leaves a record with nothing but the id, so the form can't get the name from storage.
  app.storage.set('userInfo', { id: app.learner.id });
  // Holds one load for the page below and one for the editor. They are let go in that order, so
  // the lower page stores its record while the editor is still waiting.
  const arrivals = [app.network.hold('/user/index')];
  await app.open('/pages/index/index');
  arrivals.push(app.network.hold('/user/index'));
  await app.open(EDIT);
  for (const arrive of arrivals) {
    arrive();
    await app.settle();
  }
  expect(app.root().querySelector<HTMLInputElement>('[placeholder="请输入昵称"]')?.value).toBe('小林');
});

it('takes what a second editor has saved on return from the frames', async () => {
  const app = await withProfile();
  await app.open(EDIT);
  // This edit stays unsaved in the first editor while a second one, reached through the frames,
  // saves the name. The last save must bring both together.
  await app.fill('简介', '改过的简介');
  await app.tap('修改头像框');
  await app.tap('更换头像');
  await app.fill('昵称', '林同学');
  await app.tap('保存');
  await app.pass({ ms: 1200 });
  await app.pressBack();
  await app.tap('保存');
  expect(profileOf(app)).toMatchObject({ nickname: '林同学', bio: '改过的简介' });
});

it('keeps the form when an upload brings nothing, and stores no answer for another login', async () => {
  const app = await withProfile();
  await app.open(EDIT);
  // Holds the save open until another learner has logged in. Its answer, with the bio of the
  // first, must not land in the storage of the second.
  const release = app.network.hold('/user/profile');
  await app.tap('保存');
  const other = app.server.learner();
  app.logIn(other);
  release();
  await app.settle();
  expect(app.storage.get('userInfo')).toMatchObject({ id: other.id, bio: '' });

  app.logIn(app.learner);
  // An upload that succeeds but names no address must end the save, with one toast and the loading
  // sign taken away.
  app.phone.answer('/common/upload', {});
  await pickPicture(app);
  await app.tap('保存');
  expect([app.phone.toasts, app.phone.loading]).toEqual([['保存失败'], null]);
});
