/*
 * Checks the popup geometry on a page of 360 by 700, with and without a measured target.
 */
import { expect, it } from 'vitest';
import { placeGuide } from './guideSteps';

const page = { width: 360, height: 700 };

// The popup begins at 88, so 340 would put the caret at 252, held to 244; 300 gives 212.
it.each([
  [340, 244],
  [300, 212],
])('points from the popup of the goal step at a button centred at %i', (centre, caretLeft) => {
  expect(placeGuide('goal', { top: 50, left: centre - 20, width: 40, height: 48 }, page)).toEqual({
    spot: { top: 40, left: centre - 34, width: 68, height: 68 },
    popupTop: 112,
    caretLeft,
  });
});

it('stands on a dimmed page when its target cannot be measured', () => {
  expect(placeGuide('mode', null, page)).toEqual({ spot: null, popupTop: 322, caretLeft: 0 });
});
