/*
 * Follows the choice of a book in both directions: moving the shelf changes it on the server, and
 * a change on the server moves the shelf. In between, the figures of the week are saved as a
 * picture.
 */
import { decode } from 'fast-png';
import { readFileSync } from 'node:fs';
import { catalogueBook } from '../server/learning/testing';
import { studyForAWeek } from './addresses/home';
import { pageOn } from './kit/browser';
import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';

test('the shelf follows a swipe and the server, and the week becomes a poster, far from UTC+8', async ({
  install,
  learner,
}) => {
  const { house } = install;
  // Reads the server's own state afresh on each call, but without waiting, so the page must have
  // settled first.
  const currentId = () => house.workbooks.current(learner.id)?.id;
  await studyForAWeek(learner);
  // Honolulu is 18 hours behind UTC+8, so for most of the day the two have different dates, and
  // the figures must not shift.
  const phone = await learner.newPhone({ timezoneId: 'Pacific/Honolulu' });
  const home = await openAt(phone, '/pages/practice/index');
  const card = (level: string) => home.getByRole('article').filter({ hasText: `JLPT ${level}` });
  await expect(home).toContainText(/今日应背 22 词.*128 词/s);

  // Scrolls the row itself in place of a finger; 'nearest' avoids needless vertical movement.
  await card('N4').evaluate((element) => element.scrollIntoView({ inline: 'start', block: 'nearest' }));
  await expect(home).toContainText('今日应背 30 词');
  expect(currentId()).toBe(catalogueBook(house, 'n4'));

  await home.getByRole('button', { name: '学习数据' }).click();
  const figures = pageOn(phone, 'pages/profile/data');
  await expect(figures).toContainText(/128 词\s*累计学习\s*3 天/);
  await figures.getByRole('button', { name: '分享' }).click();
  // Set up before the clicks, so that a quick download is not missed.
  const download = phone.waitForEvent('download');
  await pageOn(phone, 'pages/learn/share-data').getByRole('button', { name: '保存分享图片' }).click();
  await phone.getByRole('button', { name: '继续', exact: true }).click();
  expect(decode(readFileSync(await (await download).path()))).toMatchObject({ width: 960, height: 1281 });

  // Chosen on another device: the cards change places, and that is no swipe.
  await learner.post('/workbook/join', { workbook_id: catalogueBook(house, 'n3') });
  await pageOn(phone, 'pages/learn/share-data').getByRole('button', { name: '返回' }).click();
  await figures.waitFor();
  await phone.goBack();
  await expect(card('N3')).toBeInViewport({ ratio: 1 });
  // By the clock of the phone, on which a swipe would count as ended by then.
  await phone.evaluate(() => new Promise((resolve) => setTimeout(resolve, 400)));
  // Still N3: the shelf's own movement must not have been stored as a choice of another book.
  expect(currentId()).toBe(catalogueBook(house, 'n3'));
});
