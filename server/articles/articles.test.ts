/*
 * Checks the articles from two sides: that the shipped ones can be reached through the list, and
 * that reading, liking and commenting on one keeps its figures right. The first test compares the
 * answers with the folder of content, the second puts in a single article of its own.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import type { ArticleCommentPage, ArticleDetail, ArticlePage } from '../../contract/article';
import { Content } from '../content';
import { testServer } from '../testing';

it('serves all articles that ship, page by page, with the picture that one of them shows', async () => {
  const { house, guest, app, clock } = await testServer();
  clock.pass({ days: 365 });
  new Content(house).refresh();
  const names = readdirSync('content/articles').filter((name) => name !== 'README.md');
  const pages = [];
  // Goes on for as long as the server says that there is more. The ids are then counted without
  // repeats, so an article lost between two pages would be missed.
  for (let page = 1, more = true; more; page++) {
    const { data } = await guest.get<ArticlePage>('/article/list', { page, page_size: 20 });
    pages.push(...data.list);
    more = data.has_more;
  }
  expect(new Set(pages.map(({ id }) => id)).size).toBe(names.length);
  expect(pages.map((row) => row.publish_time)).toEqual(pages.map((row) => row.publish_time).sort((a, b) => b - a));

  // The way from a file to its row leads over the title in its head, since the list does not tell
  // file names.
  const illustrated = names.find((name) => readFileSync(`content/articles/${name}`, 'utf8').includes('src="/uploads'))!;
  const title = /^title: (.*)$/m.exec(readFileSync(`content/articles/${illustrated}`, 'utf8'))![1];
  const { id } = pages.find((row) => row.title === title)!;
  const { content } = (await guest.get<ArticleDetail>('/article/detail', { id })).data;
  const picture = await app.inject(/src="(\/uploads[^"]+)"/.exec(content)![1]!);
  expect([picture.statusCode, picture.headers['content-type']]).toEqual([200, 'image/png']);
});

it('counts readers, likes and comments, and lets nobody delete what another wrote', async () => {
  const { house, learner, guest } = await testServer();
  house.articles.replace([
    {
      name: 'rain',
      title: '雨',
      intro: '',
      author: '',
      level: '初级',
      category: '',
      cover: '',
      picture: '',
      publishTime: 1,
      content: '<p>雨</p>',
    },
  ]);
  const [phone, other] = [learner(), learner()];
  const { id } = (await guest.get<ArticlePage>('/article/list')).data.list[0]!;
  expect((await phone.post('/article/togglelike', { id })).data).toEqual({ is_liked: true, like_count: 1 });
  expect((await phone.post('/article/togglefavorite', { id })).data).toEqual({ is_favorited: true });
  const read = async (from = guest) => (await from.get<ArticleDetail>('/article/detail', { id })).data;
  // A read counts itself: the first gives 1, the guest's after it 2. The likes are the same for
  // both, but whether it is liked or kept belongs to the one who asks.
  expect(await read(phone)).toMatchObject({ view_count: 1, like_count: 1, is_liked: true, is_favorited: true });
  expect(await read()).toMatchObject({ view_count: 2, like_count: 1, is_liked: false, is_favorited: false });

  // Blanks at the ends are cut off before the text is kept, so the same words sent again match it
  // and the count stays at 1.
  expect((await phone.post('/article/comment', { id, content: ' 写得好 ' })).data).toEqual({ comment_count: 1 });
  // Sent again after a lost answer.
  expect((await phone.post('/article/comment', { id, content: '写得好' })).data).toEqual({ comment_count: 1 });
  await other.post('/article/comment', { id, content: '同意' });
  const { list, total } = (await other.get<ArticleCommentPage>('/article/comments', { id })).data;
  expect(total).toBe(2);
  // The newest comes first, and the right to delete is told from the view of the one who asks,
  // here the author of the upper comment.
  expect(list.map((row) => [row.content, row.can_delete])).toEqual([
    ['同意', 1],
    ['写得好', 0],
  ]);
  const foreign = { comment_id: list[1]!.id };
  expect(await other.post('/article/commentDelete', foreign)).toMatchObject({ code: 0 });
  expect((await phone.post('/article/commentDelete', foreign)).data).toEqual({ comment_count: 1 });
  // A zero-width space counts as blank. The long text takes about 30,000 bytes, which is within
  // the body limit, so the answer comes from the rule for comments.
  for (const [content, msg] of [
    [' \u200b', '评论内容不能为空'],
    ['长'.repeat(10_000), '评论最多1000字'],
  ]) {
    expect(await phone.post('/article/comment', { id, content })).toMatchObject({ code: 0, msg });
  }
});
