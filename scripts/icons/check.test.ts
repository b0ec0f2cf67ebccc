/*
 * Checks that `namedPictures` finds icons by name and files by path, and passes over what is known
 * only at run time.
 */
import { expect, it } from 'vitest';
import { namedPictures } from './check';

// The second row has a ">" inside an attribute, which must not end the tag.
it.each([
  ['<WIcon name="heart" :size="20" />', ['/static/icons/heart.png']],
  [`<WIcon :size="a > b ? 1 : 2"\n  name="light-bulb" />`, ['/static/icons/lightbulb.png']],
  [`<WIcon :name="mode === 'dark' ? 'pause' : 'play'" />`, ['/static/icons/pause.png', '/static/icons/play.png']],
  ['<WIcon :name="card.icon" /><input name="phone" />', []],
  [`cover: '/static/images/avatar.png?v=2',`, ['/static/images/avatar.png']],
  ['`/static/hero/${family}.png`', []],
])('finds the pictures that %s needs', (source, pictures) => {
  expect(namedPictures(source)).toEqual(pictures);
});
