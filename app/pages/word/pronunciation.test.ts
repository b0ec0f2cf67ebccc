// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { offline } from '../../../platform/fake/fakePlatform';
import { newPhone, openPage, settle } from '../../testing/openPage';
import WordPronunciationPage from './pronunciation.vue';

/**
 * By default an approved recording of somebody else with three likes, not yet liked. `more` is
 * spread last, so its fields win.
 */
const take = (id: number, more: object = {}) => ({
  id,
  audio_url: `/uploads/${id}.mp3`,
  like_count: 3,
  is_liked: false,
  nickname: `网友${id}`,
  audit_status: 'approved',
  ...more,
});
/**
 * Both ends are included: `takes(1, 20)` gives the ids 1 to 20.
 */
const takes = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_one, at) => take(from + at));

/**
 * `total` is the number of recordings the server claims to have, by default just those in `list`;
 * a higher one makes the page expect more. Handing in the phone of an earlier page keeps what that
 * page has stored and the requests it has sent.
 */
async function openRecordings(list: object[], { total = list.length, phone = newPhone() } = {}) {
  phone.answer('/dict/entries/id/5', { entry: { headword: '橋', kana: 'はし', pitch: '2' }, senses: [] });
  phone.answer('/pronunciation/list', { list, total });
  const page = await openPage(phone, WordPronunciationPage, '/pages/word/pronunciation?id=5&word=%E6%A9%8B');
  const shownIds = () => page.state.voices.rows.map(({ id }) => id);
  // The page asks before it deletes. This agrees and waits until the deletion and what follows
  // from it are done.
  const confirm = async () => {
    page.state.confirmDlgOk();
    await settle();
  };
  return { phone, page, shownIds, confirm };
}

it('plays one sound at a time: a recording, another one, the word itself', async () => {
  const { phone, page } = await openRecordings([take(1), take(2), take(3, { audio_url: '' })]);
  await page.tap('播放网友1的录音');
  await page.tap('播放网友2的录音');
  await page.tap('播放读音');
  // The pattern cuts off whatever stands before the path, so the host does not matter. The first
  // two sounds are destroyed because each start disposes of the sound before it; the last is still
  // in use. The word is spoken by its kana and pitch.
  expect(phone.sounds.map(({ src, destroyed }) => [src.replace(/.*(\/uploads|\/speech)/, '$1'), destroyed])).toEqual([
    ['/uploads/1.mp3', true],
    ['/uploads/2.mp3', true],
    [`/speech/word?text=${encodeURIComponent('はし')}&entry_id=5&pitch=2`, false],
  ]);

  await page.tap('播放网友1的录音');
  await page.tap('停止网友1的录音');
  await page.tap('播放网友1的录音');
  // After an end or an error the button must read 播放 again, or the next tap would not find it.
  // Neither the stop nor the natural end shows a toast; the error does, and so does recording 3,
  // which has no audio address.
  phone.sounds.at(-1)!.fire('ended');
  await settle();
  await page.tap('播放网友1的录音');
  phone.sounds.at(-1)!.fire('error', { errCode: 1, errMsg: '' });
  await page.tap('播放网友3的录音');
  expect(phone.toasts).toEqual(['播放失败', '暂无音频']);

  await page.tap('播放网友1的录音');
  // Going to the background must release the sound that is still playing.
  page.stack.setForeground(false);
  expect(phone.sounds.every(({ destroyed }) => destroyed)).toBe(true);
});

it('lists a recording once that has moved to a later page, and ends with a page that is not full', async () => {
  const { phone, page, shownIds } = await openRecordings(takes(1, 20), { total: 60 });
  // Recording 20 comes a second time, as happens when a newer one pushes the others down by one
  // place. One of the two rows is new, which makes 21 ids. Two rows do not fill a page, so the
  // list ends although `total` says 60, and the second `loadData` sends no request.
  phone.answer('/pronunciation/list', { list: [take(20), take(21)], total: 60 });
  await page.state.loadData('next');
  await page.state.loadData('next');
  expect(shownIds()).toEqual(takes(1, 21).map(({ id }) => id));
  expect(page.text()).toContain('没有更多了');
  expect(phone.asked('/pronunciation/list')).toHaveLength(2);
});

it('offers for each recording what can be done with it', async () => {
  const { page } = await openRecordings([
    take(1),
    take(2, { is_owner: true }),
    take(3, { audit_status: 'pending', can_delete: true }),
    take(4, { audit_status: 'rejected' }),
  ]);
  const cards = [...page.root()!.querySelectorAll('li')].map(({ textContent }) => textContent!.replace(/\s/g, ''));
  // Cuts each card down to what follows the name. Approved recordings show their 3 likes, the
  // others their state instead. Ownership or `can_delete` brings 删除, somebody else's approved one
  // 举报, and the rejected one offers nothing here.
  expect(cards.map((card) => card.replace(/^.*网友\d/, ''))).toEqual(['3举报', '3删除', '审核中删除', '未通过']);
});

it('takes a like when the server has it', async () => {
  const { phone, page } = await openRecordings([take(1)]);
  phone.answer('/pronunciation/toggleLike', offline());
  // The label carries the count. 点赞 3 can be found again because the failed like left the count
  // alone, and 点赞 4 is there once the server has agreed.
  await page.tap('点赞 3');
  expect(phone.toasts.at(-1)).toBe('操作失败');
  phone.answer('/pronunciation/toggleLike', { liked: true });
  await page.tap('点赞 3');
  await page.tap('点赞 4');
});

it('lets learners delete their own, and loads what comes after the last one shown', async () => {
  const { phone, page, shownIds, confirm } = await openRecordings(
    takes(1, 20).map((one) => ({ ...one, is_owner: true })),
    {
      total: 21,
    },
  );
  // Leaves one row on the page, so that deleting it empties the list and the page has to fetch
  // what comes next.
  page.state.voices.rows.splice(1);
  await page.tap('播放网友1的录音');
  phone.answer('/pronunciation/delete', offline());
  await page.tap('删除');
  await confirm();
  expect(phone.toasts.at(-1)).toBe('删除失败，请重试');
  expect(shownIds()).toEqual([1]);

  phone.answer('/pronunciation/delete', {});
  // What the server has left after the deletion. The list must be asked for again from its start,
  // as recording 21 has moved up to first place.
  phone.answer('/pronunciation/list', { list: [take(21)], total: 1 });
  await page.tap('删除');
  await confirm();
  expect(phone.toasts.at(-1)).toBe('录音已删除');
  // The recording was playing when it was deleted, so its sound has to go with it.
  expect(phone.sounds[0]!.destroyed).toBe(true);
  expect(shownIds()).toEqual([21]);
});

it('reports a recording for a reason of the server, or a built-in one', async () => {
  const { phone, page } = await openRecordings([take(1)]);
  // Without the server's reasons the sheet falls back on four built-in ones. That fallback must
  // not be kept: the next tap asks again and gets 噪音.
  phone.answer('/report/meta', offline());
  await page.tap('举报');
  expect(page.state.actionSheetDlg.itemList).toEqual(['不当言论', '广告营销', '冒充他人', '其他']);
  page.state.actionSheetDlgCancel();

  phone.answer('/report/meta', { reason_options: ['噪音'] });
  phone.answer('/report/create', {});
  await page.tap('举报');
  page.state.actionSheetDlgSelect(0);
  await settle();
  expect(JSON.parse(phone.asked('/report/create')[0]!.body!)).toEqual({
    target_type: 'pronunciation_ugc',
    target_id: 1,
    reason: '噪音',
  });
  expect(phone.toasts.at(-1)).toBe('举报已提交');

  // Without a token the learner is sent no sheet at all, just the request to log in.
  phone.platform.storage.remove('token');
  await page.tap('举报');
  expect(phone.toasts.at(-1)).toBe('请先登录');
});

it('shows a word at once that was seen a moment ago, and leads on from it', async () => {
  const { phone, page } = await openRecordings([], { phone: newPhone({ token: 'token-2' }) });
  expect(page.text()).toContain('还没有人录音');
  await page.tap('评论');
  expect(page.address()).toBe('/pages/word/comments?word=%E6%A9%8B&id=5');

  const again = await openRecordings([], { phone });
  expect(again.page.text()).toContain('はし');
  // Two pages were opened on this phone but the word was asked for once: the second page took it
  // from what the first had left.
  expect(phone.asked('/dict/entries/id/5')).toHaveLength(1);
  await again.page.tap('搜索词汇');
  expect(again.page.address()).toBe('/pages/search/index?from=word');
});
