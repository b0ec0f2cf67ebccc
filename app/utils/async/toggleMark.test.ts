// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { writeNote } from '../../../server/community/testing';
import { newApp } from '../../testing/openApp';

it.each([
  ['/pages/shop/detail?id=1', '/shop/favoriteToggle', '收藏'],
  ['/pages/community/notes', '/note_community/toggleLike', '点赞'],
  ['/pages/notes/detail?communityId=1', '/note_community/toggleLike', '点赞'],
  ['/pages/article/detail?id=1', '/article/togglefavorite', '收藏'],
])('the heart of %s is set by a second tap when the first answer was lost', async (page, path, name) => {
  const app = await newApp();
  await writeNote(app.learner);
  await app.open(page);
  const isSet = () => app.controls(name)[0]!.getAttribute('aria-pressed');
  app.network.fail(path, 'answer-lost');
  await app.tap(name);
  // The failed send leaves `kept` at what the row showed before the tap, so the heart goes back to
  // unset.
  expect(isSet()).toBe('false');
  // If the lost answer had already set the mark, this flip unsets it; `flipTo` then sees the
  // opposite of what was wanted and flips a second time.
  await app.tap(name);
  expect(isSet()).toBe('true');
  await app.restart(page);
  expect(isSet()).toBe('true');
});
