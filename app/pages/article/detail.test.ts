// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { offline, refuse } from '../../../platform/fake/fakePlatform';
import { newPhone, openPage, settle } from '../../testing/openPage';
import ArticleDetailPage from './detail.vue';

const comment = (id: number, more: object = {}) => ({
  id,
  nickname: '小满',
  content: `第${id}条`,
  can_delete: 0,
  ...more,
});

/**
 * The answers are set before the page opens, because it asks for them while opening. The default
 * id has a tail on purpose: `12abc` has to reach the server as 12.
 */
async function openArticle(comments: object = { list: [], total: 0 }, query = '?id=12abc') {
  const phone = newPhone();
  phone.answer('/article/detail', {
    title: '雨の日',
    content: `<p><ruby>雨<rt>あめ</rt></ruby></p><img src="/uploads/a.png"><img src='/static/b.png'>`,
    view_count: 8,
    like_count: 3,
    publish_time: 1_780_000_000_000,
  });
  phone.answer('/article/comments', { ...comments });
  const page = await openPage(phone, ArticleDetailPage, `/pages/article/detail${query}`);
  return { phone, page };
}

it('shows the text with its readings, and its pictures from where they were uploaded', async () => {
  const { phone, page } = await openArticle();
  expect(phone.asked('/article/detail')[0]!.url).toContain('id=12');
  expect(page.root()!.querySelector('rt')!.textContent).toBe('あめ');
  const pictures = [...page.root()!.querySelectorAll('.rich-text img')].map((image) => image.getAttribute('src'));
  // Only the uploaded picture gets a full address; one under `/static` keeps its path.
  expect(pictures).toEqual([expect.stringMatching(/^http.*\/uploads\/a\.png$/), '/static/b.png']);
});

it('turns heart and star at once, and back when the server does not hear of it', async () => {
  const { phone, page } = await openArticle();
  phone.answer('/article/togglelike', offline());
  phone.answer('/article/togglefavorite', offline());
  // Neither call is awaited, so the next check sees the marks before any answer: 3 likes have
  // become 4.
  void page.state.likeArticle();
  void page.state.collectArticle();
  expect(page.state.marks).toEqual({ liked: true, likes: 4, collected: true });
  await settle();
  expect(page.state.marks).toEqual({ liked: false, likes: 3, collected: false });
  // Putting the star back must not be announced as if the learner had removed it.
  expect(phone.toasts).not.toContain('已取消收藏');

  phone.answer('/article/togglelike', { is_liked: true, like_count: 10 });
  phone.answer('/article/togglefavorite', { is_favorited: true });
  await page.tap('点赞 3');
  await page.tap('收藏文章');
  // The server's count wins over the page's own sum, which would be 3 + 1 = 4.
  expect(page.text()).toContain('10');
  expect(phone.toasts.at(-1)).toBe('已收藏');
});

it('takes comments, and keeps what was typed until the server has it', async () => {
  const { phone, page } = await openArticle();
  // Opens the prompt and confirms it with `text`, as a learner would who typed it.
  const write = async (text: string) => {
    await page.tap('发表评论');
    page.state.confirmDlgOk(text);
    await settle();
  };
  // Blanks alone count as empty, which gives the first of the toasts expected below.
  await write('  ');
  phone.answer('/article/comment', refuse('评论最多1000字'));
  await write('好文章');
  // Opens the prompt again only to read what it offers as its starting text.
  const prompted = async () => {
    await page.tap('发表评论');
    return page.root()!.querySelector<HTMLInputElement>('[role="alertdialog"] input')!.value;
  };
  expect(await prompted()).toBe('好文章');
  phone.answer('/article/comment', { comment_count: 1 });
  phone.answer('/article/comments', { list: [comment(1, { createtime_text: '刚刚' })], total: 1 });
  await write(' 好文章 ');
  expect(phone.toasts.filter((text) => text.startsWith('评论'))).toEqual([
    '评论内容不能为空',
    '评论最多1000字',
    '评论最多1000字',
    '评论成功',
  ]);
  // The blanks around the text are cut off, and the id goes out as a number.
  expect(JSON.parse(phone.asked('/article/comment').at(-1)!.body!)).toEqual({ id: 12, content: '好文章' });
  expect(page.text()).toContain('评论 (1)');
  expect(page.text()).toContain('第1条');

  // One that is still on its way may arrive: written again, it would stand there twice.
  phone.answer('/article/comment', () => new Promise(() => {}));
  // The promise never settles, so this comment stays on its way while the prompt is opened once
  // more.
  await write('再来一条');
  expect(await prompted()).toBe('');
});

it('lets learners delete their own comments, and reads on or again from the first', async () => {
  // One comment of three is there and `has_more` is set, so the button for more is shown.
  const { phone, page } = await openArticle({ list: [comment(1, { can_delete: 1 })], total: 3, has_more: true });
  // The next read fails, and the button turns into the one that offers a retry.
  phone.answer('/article/comments', offline());
  await page.tap('加载更多评论');
  // This answer brings comment 1 again next to comment 2. Only comment 1 may be deleted, so the
  // tap on 删除 below can only mean that one.
  phone.answer('/article/comments', { list: [comment(1, { can_delete: 1 }), comment(2)], total: 2 });
  await page.tap('评论加载失败，点击重试');
  phone.answer('/article/commentDelete', { comment_count: 1 });
  // Set before the deletion, so that a list read after it no longer holds comment 1.
  phone.answer('/article/comments', { list: [comment(2)], total: 1 });
  await page.tap('删除');
  // The deletion waits for the confirm dialog; the tap alone does not send it.
  page.state.confirmDlgOk();
  await settle();
  expect(page.text()).toContain('评论 (1)');
  expect(page.text()).not.toContain('第1条');
});

it('has nothing to like, and still something to share, without an article', async () => {
  // Without an id nothing may be sent, neither by opening the page nor by the taps, as the empty
  // `requests` at the end shows.
  const { phone, page } = await openArticle({}, '');
  expect(page.text()).toContain('暂无评论');
  await page.tap('点赞 0');
  await page.tap('更多');
  page.state.actionSheetDlgSelect(3);
  await page.tap('分享');
  expect(phone.clipboard).toContain('精选日语文章');
  expect(phone.toasts).toEqual(['该文章暂不可举报', '分享内容已复制，去分享吧']);
  expect(phone.requests).toEqual([]);
});
