// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { offline, succeed } from '../../../platform/fake/fakePlatform';
import { newPhone, openPage, settle } from '../../testing/openPage';
import ArticleListPage from './index.vue';

const article = (id: number, tags: string, more: object = {}) => ({ id, tags, title: `文章${id}`, ...more });

/** Each entry is one page of the server's. */
async function openArticles(...pages: object[][]) {
  const phone = newPhone();
  phone.answer('/article/list', ({ query }) => {
    const page = Number(query.get('page'));
    // Pages count from 1, so page 1 is `pages[0]`. `has_more` is true on all but the last, and a
    // page past the end answers as offline, so reading too far would not go unnoticed.
    return pages[page - 1] ? succeed({ list: pages[page - 1], has_more: page < pages.length }) : offline();
  });
  const page = await openPage(phone, ArticleListPage, '/pages/article/index');
  const titles = () => [...page.root()!.querySelectorAll('li b')].map(({ textContent }) => textContent!.trim());
  return { phone, page, titles };
}

it('reads all pages for a level, since the server knows none', async () => {
  const { phone, page, titles } = await openArticles([article(1, '初级')], [article(2, '高级')], [article(3, '初级')]);
  expect(page.text()).toContain('上拉加载更多');
  // Page 1 alone holds one match; the other comes from page 3, so the tap has to set off reads of
  // pages 2 and 3.
  await page.tap('初级');
  await settle();
  expect(titles()).toEqual(['文章1', '文章3']);
  expect(page.text()).toContain('没有更多了');
  await page.tap('实用');
  expect(page.text()).toContain('暂无文章');
  // The second level is picked out of what was already read: still three requests, one for each
  // page.
  expect(phone.asked('/article/list')).toHaveLength(3);
});

it('completes a level that was chosen while a page was on its way', async () => {
  const { page, titles } = await openArticles([article(1, '高级')], [article(2, '高级')], [article(3, '初级')]);
  // Not awaited, so page 2 is still on its way when the level changes. Page 3 must be read all the
  // same, as it holds the only match.
  void page.state.loadArticles('next');
  page.state.switchTab('初级');
  await settle();
  expect(titles()).toEqual(['文章3']);
});

it('stops reading for a level when the learner goes back to all, or leaves', async () => {
  const pages = [[article(1, '初级')], [article(2, '高级')], [article(3, '初级')]];
  const { phone, page } = await openArticles(...pages);
  page.state.switchTab('初级');
  page.state.switchTab('全部');
  await settle();
  // Page 1 came with the opening and page 2 was already asked for by the first switch; page 3 is
  // never requested.
  expect(phone.asked('/article/list')).toHaveLength(2);

  const left = await openArticles(...pages);
  left.page.state.switchTab('初级');
  await left.page.stack.back();
  await settle();
  expect(left.phone.asked('/article/list')).toHaveLength(2);
});

it('sorts by what learners like and by time, and takes back no sorting', async () => {
  // Article 1 has more views, 12 against 10, but article 2 has 5 likes and leads under the first
  // choice. The times are in different units: taken as seconds, 1,700,000,000 is later than
  // 1,600,000,000, while the raw numbers would put article 2 first.
  const { page, titles } = await openArticles([
    article(1, '初级', { view_count: 12, publish_time: 1_700_000_000 }),
    article(2, '讲座', { view_count: 10, like_count: 5, publish_time: 1_600_000_000_000 }),
  ]);
  const choose = async (at: number) => {
    await page.tap('排序与筛选');
    page.state.actionSheetDlgSelect(at);
    await settle();
  };
  await choose(0);
  expect(titles()).toEqual(['文章2', '文章1']);
  await choose(1);
  expect(titles()).toEqual(['文章1', '文章2']);
  // The third choice opens a second sheet, in which the next line picks a level.
  await choose(2);
  page.state.actionSheetDlgSelect(1);
  await settle();
  expect(titles()).toEqual(['文章1']);
  await page.tap('文章1');
  expect(page.address()).toBe('/pages/article/detail?id=1');
});
