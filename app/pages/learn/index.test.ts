// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { catalogueBook } from '../../../server/learning/testing';
import { learnNext } from '../../../server/statistics/testing';
import { newStudy } from '../../testing/study';

it('offers to load the other books again when their row has failed', async () => {
  const { app } = await newStudy();
  // The failure covers one request, so the tap on the retry text below gets a real list.
  app.network.fail('/workbook/index');
  await app.open('/pages/learn/index');
  expect(app.root().querySelector('[role="tab"]')).toBeNull();
  await app.tap('其他词本加载失败，点击重试');
  expect(app.root().querySelectorAll('[role="tab"]').length).toBeGreaterThan(1);
  expect(app.text()).not.toContain('点击重试');
});

it('switches books when the server agrees, and keeps the current one whatever becomes of the list', async () => {
  const { app, server, learner } = await newStudy();
  // Four of the book's 20 words make the 20% expected below.
  learnNext(server.house, learner.id, 4);
  await app.open('/pages/learn/index');
  expect(app.text()).toMatch(/共 20 词 已学 4 词 20%.*今日应背 6 词.*4\s*累计学习/);

  // A function, because the selected tab has to be looked up afresh after each switch.
  const chosen = () => app.root().querySelector('[aria-selected="true"]')?.textContent?.trim();
  const own = chosen();
  app.network.fail('/workbook/join');
  await app.tap('JLPT N4 词汇');
  expect([chosen(), app.phone.toasts.at(-1)]).toEqual([own, '切换词本失败']);
  // The same tap again, now that the join is no longer refused: the failed attempt must not block
  // a second one.
  await app.tap('JLPT N4 词汇');
  expect(app.text()).toContain('今日应背 10 词');

  // The new list leaves out the current book, and the read of the current book is made to fail as
  // well. The book must stay chosen all the same, as `bookTabs` puts an unlisted current book in
  // front.
  app.phone.answer('/workbook/index', {
    list: [
      { id: 901, title: '甲' },
      { id: 902, title: '乙' },
    ],
  });
  app.network.fail('/workbook/current');
  await app.setForeground(false);
  await app.setForeground(true);
  expect(chosen()).toBe('JLPT N4 词汇');
  await app.tap(/^经典模式/);
  expect(app.address()).toBe(`/pages/learn/classic?workbook_id=${catalogueBook(server.house, 'n4')}`);
});
