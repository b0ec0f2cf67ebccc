/*
 * Tells by the type of each request whether the first question plays a clip loaded beforehand. A
 * goal of one word makes the first card the last, so one tap leads to the exercise.
 */
import { catalogueBook } from '../server/learning/testing';
import { pageOn } from './kit/browser';
import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';

test('the first question of a group sounds from a copy that was fetched ahead', async ({ install, learner, phone }) => {
  const book = catalogueBook(install.house, 'n5');
  await learner.post('/study_setting/save', { daily_goal: 1, guide_classic_errorbook: 1 });
  // A look for corrections, at which the copies are fetched anew, could fall into the very moment of the question.
  await phone.route('**/dict_entry/contentRevision?**', (route) => route.abort());
  const fetched: string[] = [];
  // A sound element that loads an address itself asks for 'media'; a fetch by script has another
  // type.
  phone.on('request', (request) => request.url().includes('/speech/clip/') && fetched.push(request.resourceType()));
  const isFetched = phone.waitForEvent('requestfinished', (request) => request.url().includes('/speech/clip/'));

  const cards = await openAt(phone, `/pages/learn/classic?workbook_id=${book}`);
  // Tapping sooner could reach the question before a copy is there.
  await isFetched;
  await cards.getByRole('button', { name: '完成' }).click();

  await expect(pageOn(phone, 'pages/learn/exercise').getByRole('button', { name: '重新播放' })).toBeVisible();
  expect(fetched).not.toContain('media');
});
