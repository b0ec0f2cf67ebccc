/*
 * Compares whole results of `openSelectors`: five selectors at the start of a rule are opened,
 * while two stay as they are, one for standing after `.group:hover`, the other for a parent with a
 * space in it.
 */
import { expect, test } from 'vitest';
import { openSelectors } from './quickSelectors';

test.each([
  [String.raw`:is(.\*\:px-0 > *) {`, String.raw`.\*\:px-0 > * {`],
  [String.raw`a{}:is(.\*\:press>*):active{`, String.raw`a{}.\*\:press > *:active{`],
  ['.x {\n  :is(& > *) {', '.x {\n  & > * {'],
  [':where(.space-y-1 > :not(:last-child)) {', ':where(.space-y-1) > :where(:not(:last-child)) {'],
  ['a{}:where(.divide-y>:not(:last-child)){', 'a{}:where(.divide-y) > :where(:not(:last-child)){'],
  // Opened, these would name other elements.
  ['.group:hover :is(.a > *) {', '.group:hover :is(.a > *) {'],
  [':is(.a .b > *) {', ':is(.a .b > *) {'],
])('%s is written so that a browser can pass over it', (packed, open) => {
  expect(openSelectors(packed)).toBe(open);
});
