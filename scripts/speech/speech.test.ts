/*
 * Checks the steps of speech making that need no program: planning what is said, writing an accent
 * into labels, bending a melody to it, and trimming and levelling a sound. The inputs are small
 * and made up, so each expected value can be worked out by hand. The plan is built once and only
 * read by its two tests.
 */
import { describe, expect, it } from 'vitest';
import type { CompiledEntry, CompiledPart } from '../../contract/content';
import { readSounds, wordLabels } from './labels';
import { intone } from './melody';
import { planSpeech } from './plan';
import { trimAndLevel } from './sound';

describe('planSpeech', () => {
  const part = (pos: string, kana: string, pitch: string, sentence = ''): CompiledPart => ({
    id: 0,
    pos,
    display_label: pos,
    learning_pos: pos,
    jlpt_level: 5,
    kana,
    romaji: '',
    pitch,
    senses: [],
    phrases: [],
    inflection: '',
    examples:
      sentence === ''
        ? []
        : [
            {
              id: 0,
              sense_id: 0,
              jp_text: sentence,
              zh_text: '',
              jp_furigana: '',
              difficulty_label: '',
              furigana_segments: [],
            },
          ],
  });
  const entry = (id: number, headword: string, first: CompiledPart): CompiledEntry => ({
    id,
    headword,
    kana: first.kana,
    romaji: '',
    common: false,
    pos_list: [first],
    related: [],
    memory_tip: { components: [], mnemonic: '', fun_memory: '', association: '', contrast: '', scenario: '' },
  });
  const { utterances, index } = planSpeech(
    [
      entry(1, '箸', part('名词', 'はし', '1', '箸はどこ？')),
      entry(2, '橋', part('名词', 'はし', '2', '橋を渡る。')),
      entry(3, 'は', part('助词', 'は', '')),
    ],
    { '橋を渡る。': 'はしをわたる。' },
  );

  it('tells homophones apart and particles from kana', () => {
    // The first text to claim a key keeps it. The kana table takes は as ハ before any entry is
    // read, so the particle has to go under its entry's own key. In the same way 箸 takes はし, and 橋
    // gets the key with its id.
    expect(index).toMatchObject({
      はし: 'はし@1',
      箸: 'はし@1',
      橋: 'はし@2',
      'はし#2': 'はし@2',
      は: 'ハ',
      'は#3': 'ワ',
      きゃ: 'キャ',
    });
    expect(index).not.toHaveProperty('はし#1');
  });

  it('speaks sentences as they are written, or as they are read', () => {
    expect(index['橋を渡る。']).toBe('はしをわたる。');
    // A text that is spoken as written needs no line in the index: it is its own key among the
    // utterances.
    expect(index).not.toHaveProperty('箸はどこ？');
    expect([...utterances.keys()]).toEqual(
      expect.arrayContaining(['はし@1', 'はし@2', 'ワ', 'ハ', 'ン', 'ピョ', '箸はどこ？', 'はしをわたる。']),
    );
    expect(utterances.has('橋を渡る。')).toBe(false);
  });
});

describe('the accent of a word', () => {
  const sounds = ['t', 'a', 'b', 'e', 'r', 'u'];

  it('is written into the labels of its sounds', () => {
    const labels = wordLabels(sounds, 2);
    expect(readSounds(labels)).toEqual(sounds);
    const places = labels.slice(1, -1).map((label) => /A:([^/]+)/.exec(label)?.[1]);
    // Two sounds make a beat here, so each place stands twice: the beat less the accent, the beat
    // counted from the start, and counted from the end. For the first of three beats with accent 2
    // that is 1 - 2 = -1, then 1 and 3.
    expect(places).toEqual(['-1+1+3', '-1+1+3', '0+2+2', '0+2+2', '1+3+1', '1+3+1']);
    expect(labels[3]).toMatch(/^t\^a-b\+e=r\/.*\/F:3_2#/);
    // Without a fall the accent lies on the last beat.
    expect(wordLabels(sounds, 0)[1]).toContain('/F:3_3#');
  });

  it.each([
    [0, 'low high high'],
    [1, 'high low low'],
    [2, 'low high low'],
    [3, 'low high high'],
  ])('%i is heard as %s, wherever the voice would have fallen', (accent, heard) => {
    // Ten frames a sound; the voice whispers the first consonant and falls late.
    const pitches = sounds.flatMap((_, index) =>
      Array<number>(10).fill(index === 0 ? -1e10 : Math.log(index < 5 ? 380 : 260)),
    );
    // The first silence ends at 0, so the sounds start with the first frame of the pitches.
    const times = ['sil', ...sounds, 'sil'].map(
      (sound, index) => `${(index - 1) * 500_000} ${index * 500_000} ${sound}`,
    );
    const melody = intone(pitches, times.join('\n'), sounds, accent);
    // A beat has twenty frames, its vowel the last ten: 15, 35 and 55 are the middles of a, e and
    // u.
    const heights = [15, 35, 55].map((middle) => Math.exp(melody[middle] ?? 0));
    expect(heights.map((height) => (height > 320 ? 'high' : 'low')).join(' ')).toBe(heard);
    expect(melody.slice(0, 10)).toEqual(pitches.slice(0, 10));
  });
});

describe('trimAndLevel', () => {
  const speech = (volume: number) => {
    const samples = new Int16Array(48_000);
    for (let at = 12_000; at < 24_000; at += 1) samples[at] = Math.sin(at / 20) * volume;
    return trimAndLevel({ samples, rate: 48_000 });
  };

  it('leaves a breath of silence around the speech and makes all clips equally loud', () => {
    const loudest = [500, 20_000].map((volume) => speech(volume).samples.reduce((most, one) => Math.max(most, one), 0));
    // A quarter of a second is speech; 0.03 s before it and 0.08 s after it stay.
    expect(speech(500).samples.length / 48_000).toBeCloseTo(0.25 + 0.11, 1);
    expect(loudest[0]! / loudest[1]!).toBeCloseTo(1, 1);
  });

  it('refuses silence', () => {
    expect(() => trimAndLevel({ samples: new Int16Array(4800), rate: 48_000 })).toThrow('silent');
  });
});
