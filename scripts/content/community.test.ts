/*
 * Runs the check on the shipped samples, which must pass, and on samples spoiled in memory, where
 * the findings of the notes must come before those of the questions.
 */
import { expect, it } from 'vitest';
import { readCommunitySamples } from '../../server/community/files';
import { checkCommunity } from './community';

it('finds nothing wrong with the posts and teams that ship', () => {
  expect(checkCommunity()).toEqual([]);
});

it('refuses unknown people and tags, and texts that the pages would not take', () => {
  const samples = readCommunitySamples();
  Object.assign(samples.notes[1]!, { by: 99, tags: ['闲聊'] });
  // One character more than the 500 allowed.
  Object.assign(samples.questions[0]!, { text: '长'.repeat(501), tag: '闲聊' });
  expect(checkCommunity(samples).map(({ line, message }) => `${line} ${message}`)).toEqual([
    '2 unknown person 99',
    '2 unknown tag 闲聊',
    '1 a text of 501 characters, not 1 to 500',
    '1 unknown tag 闲聊',
  ]);
});
