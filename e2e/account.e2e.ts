/*
 * Walks through four stories of a learner's account on a phone's screen: points spent on an avatar
 * frame, a mail address bound and the account deleted, a login replaced from another tab, and a
 * photo turned into an avatar. Preparation goes through the house, the API or the operator's
 * commands, while the steps under test are tapped. Order matters within a story, as later checks
 * rest on points, codes or messages that earlier steps brought about.
 */
import { readFileSync } from 'node:fs';
import { codeFromBanner, isTold, pageOn } from './kit/browser';
import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';

test("a day's study buys a frame, which another learner sees", async ({ install, learner, phone }) => {
  const { learnedWords, workbooks, dictionary } = install.house;
  const book = workbooks.join(learner.id, 1);
  for (const entryId of workbooks.words(book.id).slice(0, 10)) {
    learnedWords.learn(learner.id, book, { entryId, state: { familiarity: 1, mark_type: 'known' }, flawless: true });
  }
  const cat = dictionary.named('猫', 'ねこ')!.id;
  // Written before the frame is bought, so the last check shows that a frame also appears on its
  // wearer's older comments.
  await learner.post('/comment/create', { entry_id: cat, content: '戴上新头像框来打卡' });

  const editor = await openAt(phone, '/pages/profile/edit');
  await editor.getByRole('button', { name: '生日' }).click();
  const wheels = phone.getByRole('dialog', { name: '生日' });
  await wheels.getByText('2001年').click();
  // The mouse wheel turns whatever lies under the pointer, so the pointer has to rest on the month
  // column first.
  await wheels.getByText('01月').hover();
  await phone.mouse.wheel(0, 100);
  const day = (await wheels.getByText('01日').boundingBox())!;
  await phone.mouse.move(day.x + 10, day.y + 10);
  await phone.mouse.down();
  // The drag covers 90 pixels upwards, from y + 10 to y - 80. The five steps send moves in
  // between, as a finger would, instead of one jump.
  await phone.mouse.move(day.x + 10, day.y - 80, { steps: 5 });
  await phone.mouse.up();
  // The key goes to the element in focus, so it must follow the drag on the day wheel. Drag and
  // key together lead from 01 to 04.
  await phone.keyboard.press('ArrowDown');
  await wheels.getByRole('button', { name: '确定' }).click();
  await expect(editor.getByText('2001-02-04')).toBeVisible();

  await editor.getByRole('button', { name: '修改头像框' }).click();
  const frames = pageOn(phone, 'pages/profile/avatar-frame');
  await frames.getByRole('button', { name: '新芽，30积分' }).click();
  await frames.getByRole('button', { name: '30 积分兑换' }).click();
  await phone.getByRole('button', { name: '确认兑换' }).click();
  await frames.getByRole('button', { name: '立即佩戴' }).click();
  await expect(frames.getByText('新芽 · 使用中')).toBeVisible();
  await frames.getByRole('button', { name: '查看我的积分' }).click();
  // The exchange has to stand above the three kinds of income. The s flag lets the gaps between
  // them run over line breaks.
  await expect(pageOn(phone, 'pages/profile/points')).toContainText(
    /兑换头像框.*成就「初识单词」.*学习任务奖励.*每日打卡奖励/s,
  );

  const comments = await openAt(await install.learner().newPhone(), `/pages/word/comments?id=${cat}`);
  const comment = comments.getByRole('listitem').filter({ hasText: '戴上新头像框' });
  await expect(comment.locator('img[src$="/frames/sprout.png"]')).toBeVisible();
});

test('an address is bound by mail, the operator answers, and at last deletes the account', async ({
  install,
  learner,
  phone,
}) => {
  const binding = await openAt(phone, '/pages/profile/bind-email');
  await binding.getByRole('textbox', { name: '邮箱' }).fill('li@mail.example');
  await binding.getByRole('button', { name: '获取验证码' }).click();
  await expect(phone.getByRole('alert').filter({ hasText: '邮件' })).toBeVisible();
  await binding.getByRole('textbox', { name: '验证码' }).fill(await codeFromBanner(phone));
  await binding.getByRole('button', { name: '确认绑定' }).click();
  await isTold(phone, '绑定成功');

  await learner.post('/feedback/requestAccountDeletion', { confirmation: '注销账号' });
  // Reads the first line only, as neither the m nor the s flag is set: "7 some text (12)" gives
  // request 7 and account 12. Without a match both become empty strings, and the failure shows in
  // a later step.
  const [, request = '', account = ''] = /^(\d+) .* \((\d+)\)/.exec(install.operator('account', 'deletions')) ?? [];
  install.operator('feedback', 'answer', request, '+5', '明天为你办理');
  const messages = await openAt(phone, '/pages/profile/notify');
  await messages.getByRole('button', { name: '关于你的注销申请' }).click();
  await expect(pageOn(phone, 'pages/profile/notify-detail')).toContainText(/明天为你办理.*5 积分已到账/s);

  install.operator('account', 'delete', request, account);
  // The tap asks the server, unless the app has asked by itself meanwhile: then there is nothing left to tap.
  void phone
    .getByRole('button', { name: '返回消息中心' })
    .click()
    .catch(() => {});
  // Whether the tap or the app itself asks the server, the deleted account must end at the login.
  // The tap is not awaited, because its button may vanish first, and its rejection is swallowed so
  // that it cannot fail the test.
  await expect(pageOn(phone, 'pages/login/index')).toBeVisible();
});

test('a tab whose login has changed in another tab starts anew, with nothing of the learner before', async ({
  install,
  phone,
}) => {
  const title = (await openAt(phone, '/pages/notes/edit')).getByRole('textbox').first();
  await title.fill('甲的笔记');
  const secondTab = await phone.context().newPage();
  // localStorage belongs to an origin, so the blank tab must load an address of the app before it
  // can write there.
  await secondTab.goto('/static/');
  // The inner double quotes are part of the stored value, which makes it a JSON string. Browsers
  // send the storage event only to the other tabs of the origin, hence the write from a second
  // one.
  await secondTab.evaluate((token) => localStorage.setItem('varnelo:token', token), `"${install.learner().token}"`);
  await expect(title).toHaveValue('');
});

/** Says that the camera was held on end, and then what is nobody's business. */
const CAMERA_NOTE = Buffer.concat([
  Buffer.from(
    'ffe1002b' + '457869660000' + '4d4d002a00000008' + '0001' + '011200030000000100060000' + '00000000',
    'hex',
  ),
  Buffer.from('30N 120E.'),
]);

test("a camera's photo becomes an avatar that is upright, smaller and tells no place", async ({
  install,
  learner,
  phone,
}) => {
  const editor = await openAt(phone, '/pages/profile/edit');
  const drawn = await phone.evaluate(() =>
    Object.assign(document.createElement('canvas'), { width: 4000, height: 3000 }).toDataURL('image/jpeg'),
  );
  const pixels = Buffer.from(drawn.split(',')[1]!, 'base64');
  // A JPEG begins with a marker of two bytes, and the note has to come right behind it to be read
  // as a segment of the file.
  const buffer = Buffer.concat([pixels.subarray(0, 2), CAMERA_NOTE, pixels.subarray(2)]);

  // Starts to wait for the file chooser before the taps, since the event could otherwise pass
  // before anybody listens.
  const choose = async (photo: { name: string; buffer: Buffer }) => {
    const chooser = phone.waitForEvent('filechooser');
    // Without exact, 头像 would also match the button 修改头像框 on the same page.
    for (const name of ['头像', '从相册选择', '继续']) await phone.getByRole('button', { name, exact: true }).click();
    await (await chooser).setFiles({ ...photo, mimeType: 'image/jpeg' });
  };
  // The first 100 bytes still begin like a photo but break off within the data, so the app has to
  // name the file that it could not read.
  await choose({ name: 'torn.jpg', buffer: buffer.subarray(0, 100) });
  await isTold(phone, 'torn.jpg 无法读取');
  await choose({ name: 'photo.jpg', buffer });
  await editor.locator('img[src^="blob:"]').waitFor();
  await editor.getByRole('button', { name: '保存' }).click();
  await isTold(phone, '保存成功');

  const { accounts, uploads } = install.house;
  const avatar = uploads.ownByUrl(learner.id, accounts.userInfo(learner.id).avatar)!;
  // Upright, 4000 × 3000 becomes 3000 × 4000. Scaled by 2048 / 4000 = 0.512, that is 1536 × 2048;
  // a photo whose rotation was ignored would come out wider than high.
  expect(avatar).toMatchObject({ width: 1536, height: 2048 });
  expect(readFileSync(uploads.placeOf(avatar)).includes('30N 120E')).toBe(false);
});
