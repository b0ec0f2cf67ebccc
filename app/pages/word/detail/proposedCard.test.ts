/*
 * Feeds one proposal through buildFromProposed and checks the resulting card: which part of speech
 * is used, and how examples find their senses.
 */
import { expect, it } from 'vitest';
import { usePlatform } from '../../../../platform/current';
import { createFakePhone } from '../../../../platform/fake/fakePlatform';
import { buildFromProposed } from './proposedCard';

it('makes a word card of a proposal, whose examples name their sense by number', () => {
  usePlatform(createFakePhone().platform);
  const card = buildFromProposed({
    entry: { headword: '推し活', kana: 'おしかつ', pos: '名词', memoryTip: { core_tip: '推+活动' } },
    pos_items: [
      {
        pitch: 0,
        senses: [{ zh_gloss: '追星' }, { sense_no: 2, zh_gloss: '应援' }],
        examples: [
          { sense_no: 2, jp_text: '二', furigana: [{ base: '二' }] },
          { sense_no: 3, jp_text: '三' },
          { jp_text: '無' },
        ],
      },
      { senses: [{ zh_gloss: '另一个词性' }] },
    ],
  });
  expect(card).toMatchObject({
    entryId: 0,
    word: '推し活',
    kana: 'おしかつ',
    pos: '名词',
    pitch: '0',
    activePosId: 0,
  });
  expect(card.senses.map(({ zh_gloss }) => zh_gloss)).toEqual(['追星', '应援']);
  // The first sense has no number and counts as 1, the second is 2. An example for sense 3 finds
  // no sense and is dropped, while one without a number stays, tied to none.
  expect(card.examples.map(({ senseNo, segments }) => [senseNo, segments[0]?.base])).toEqual([
    ['2', '二'],
    ['', '無'],
  ]);
  expect(card.memoryTip?.mnemonic).toBe('推+活动');
});
