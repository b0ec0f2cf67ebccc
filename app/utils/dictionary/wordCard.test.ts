/*
 * Checks how a raw entry detail becomes a word card, and with it the memory tip and the short
 * part-of-speech labels. One fixture serves the card tests, and each of them builds its own card
 * from it. A fake phone with a stored token stands in for the platform.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { usePlatform } from '../../../platform/current';
import { createFakePhone } from '../../../platform/fake/fakePlatform';
import { simplifyLearningPos } from './learningPosLabel';
import { readMemoryTip } from './memoryTip';
import { buildFromDetail } from './wordCard';

// buildFromDetail takes platform.storage as a default when it is called, so the platform must be
// set before. The token written here comes back as sourceIdentity "token:token-1".
beforeEach(() => {
  const { platform } = createFakePhone();
  platform.storage.set('token', 'token-1');
  usePlatform(platform);
});

/**
 * Most lists mix usable items with ones that have to go: a part without pos, an unreviewed sense,
 * a blank sense, an empty phrase and a related word without a headword.
 */
const detail = {
  entry: { id: 12, headword: '大変', kana: 'たいへん', romaji: 'taihen', pitch: 0, jlpt_level: 5, audio_url: '/a.mp3' },
  pos_list: [
    { id: 121, pos: '形容动词', learning_pos: '形容动词｜二类形容词', jlpt_level: 4 },
    { id: 122, pos: '副词', display_label: '副词', kana: 'タイヘン', learning_pos: '副词' },
    { id: 123, pos: '' },
  ],
  active_pos_id: 122,
  senses: [
    { id: 1, zh_gloss: '待定', tags: '["补充待审核"]' },
    { id: 2, zh_gloss: '  ', tags: '' },
    { id: 3, zh_gloss: ' 非常 ', jp_gloss: 'とても', tags: '日常、口语' },
    { id: 4, sense_no: 7, tags: ['书面语', ''] },
  ],
  examples: [
    { id: 1, sense_id: 1, jp_text: '審査中。' },
    {
      id: 2,
      sense_id: '3',
      difficulty_level: 2,
      audioUrl: '/b.mp3',
      furigana_segments: [
        { base: '今日', ruby: 'きょう' },
        { b: 'は' },
        { b: '大変', r: 'たいへん', k: '1', l: '大変' },
        { base: 'コート', lemma: '' },
        { base: '' },
      ],
    },
    { id: 3, sense_id: 0, jp_text: '大変です。', jp_furigana: 'たいへんです。', difficulty_label: 'N5' },
  ],
  phrases: [{ phrase_jp: '大変な目に遭う', phrase_zh: '' }, {}],
  forms: [{ rule_key: '原形', form_text: '大変' }],
  related: [{ related_entry_id: 5, related_headword: '簡単', relation_type: 'antonym' }, { related_headword: '' }],
  is_favorited: 1,
  source_content: { status: 'available' },
};

describe('a word card', () => {
  it('shows an entry from its active part of speech', () => {
    // Part 122 is active, so its kana タイヘン beats the entry's, while romaji falls back to the
    // entry. It has no level either, hence N5 from the entry and not N4 from part 121. The pitch 0
    // must survive as "0" though it is falsy.
    expect(buildFromDetail(detail, 12)).toMatchObject({
      entryId: 12,
      word: '大変',
      kana: 'タイヘン',
      romaji: 'taihen',
      pitch: '0',
      levelLabel: 'N5',
      pos: '副词',
      learningPos: '副词',
      collected: true,
      activePosId: 122,
      posOptions: [
        { id: 121, pos: '形容动词', label: '二类形容词' },
        { id: 122, pos: '副词', label: '副词' },
      ],
      phrases: [{ jp: '大変な目に遭う', zh: '' }],
      conjugations: [{ rule_key: '原形' }],
      related: [{ relatedEntryId: 5, headword: '簡単', gloss: '', relationType: 'antonym' }],
      memoryTip: null,
      sourceIdentity: 'token:token-1',
      sourceDetail: { entry: { id: 12 }, source_content: { status: 'available' } },
    });
  });

  it('leaves out what nobody has reviewed, with its examples, and numbers the rest', () => {
    const { senses, examples } = buildFromDetail(detail, 12);
    // Numbers are given after the unreviewed sense has gone but before the blank one goes: sense 2
    // uses up number 1, sense 3 gets "2", and sense 4 keeps its own 7.
    expect(senses).toEqual([
      { id: '3', sense_no: '2', zh_gloss: '非常', jp_gloss: 'とても', tagList: ['日常', '口语'] },
      { id: '4', sense_no: '7', zh_gloss: '', jp_gloss: '', tagList: ['书面语'] },
    ]);
    // Example 1 leaves with its sense. The text "3" still finds sense 3, and sense_id 0 belongs to
    // no sense, so that example stays without a number.
    expect(examples.map(({ id, senseNo, level }) => [id, senseNo, level])).toEqual([
      ['2', '2', 'N2'],
      ['3', '', 'N5'],
    ]);
  });

  it('sets readings over the words of a sentence and lets words be looked up', () => {
    const [ruby, plain] = buildFromDetail(detail, 12).examples;
    // Segments come with long or short names, such as base or b, and one with an empty base is
    // dropped. コート can be tapped without a reading, は cannot.
    expect(ruby!.segments.map((one) => [one.base, one.ruby, one.isKey, one.tappable])).toEqual([
      ['今日', 'きょう', false, true],
      ['は', '', false, false],
      ['大変', 'たいへん', true, true],
      ['コート', '', false, true],
    ]);
    expect(ruby).toMatchObject({ hasRuby: true, audio: { audio_url: '/b.mp3' } });
    // Without segments the whole sentence is one segment that cannot be tapped, and the reading
    // stays a separate line.
    expect(plain).toMatchObject({
      hasRuby: false,
      furigana: 'たいへんです。',
      segments: [{ base: '大変です。', tappable: false }],
    });
  });

  // Wrong types count as absent too: a record for pos_list, text for senses, a number for related.
  // The entryId still comes from the argument.
  it.each([null, {}, { entry: null, pos_list: {}, senses: 'x', examples: [null], related: 3, active_pos_id: 'x' }])(
    'is empty for an answer that says nothing: %j',
    (nothing) => {
      const card = buildFromDetail(nothing, 12);
      expect(card).toMatchObject({ entryId: 12, word: '', levelLabel: '', pitch: '', activePosId: 0, memoryTip: null });
      expect([card.senses, card.examples, card.related, card.posOptions]).toEqual([[], [], [], []]);
    },
  );
});

it('reads a memory tip from a record or from its text, and knows when it is empty', () => {
  const tip = { components_json: '[{"b":"食","zh":"吃"},{"meaning":"无字"}]', mnemonic: ' 食物 ' };
  const read = { components: [{ char: '食', meaning: '吃' }], mnemonic: '食物', funMemory: '' };
  // Here the components are JSON text inside JSON text, so they are parsed in a second step. The
  // component without a character is dropped.
  expect(readMemoryTip({ memory_tip: JSON.stringify(tip) })).toMatchObject(read);
  expect(readMemoryTip({ memory: tip })).toMatchObject(read);
  // Blank text, a list instead of a record, broken JSON and null all count as no tip.
  for (const empty of [{ mnemonic: ' ', components: [] }, [tip], '{"mnemonic"', null]) {
    expect(readMemoryTip({ memory_tip: empty })).toBeNull();
  }
});

// A verb class replaces the plain 动词, and 自动词 comes before 他动词 whatever the order given. Either
// kind of bar separates tags, and bars alone give an empty label.
it.each([
  ['动词｜二类动词｜他动词', '二类动词｜他动词'],
  ['动词|他动词|自动词', '动词｜自动词｜他动词'],
  ['名词｜サ变｜自他サ', '名词｜自他サ'],
  ['名词｜サ变', '名词｜サ变'],
  ['名词｜形容动词', '二类形容词'],
  ['形容词｜い形容词', '一类形容词'],
  ['接续词｜口语', '接续词'],
  [' ｜ ', ''],
])('says "%s" in a few words: "%s"', (learningPos, label) => expect(simplifyLearningPos(learningPos)).toBe(label));
