/*
 * Drives the word player against a fake phone and fake timers, firing sound events by hand.
 * `phone.sounds` lists the contexts in the order they were made, so its length shows whether a
 * second attempt took place. The cases cover a normal run, a forgotten start, the single retry,
 * the timeouts and a caller who has lost interest.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createFakePhone, type FakePhone } from '../../../platform/fake/fakePlatform';
import { createResilientAudioPlayer } from './resilientAudioPlayer';
import { createWordAudioContext } from './wordAudioContext';

const broken = { errCode: 10002, errMsg: 'audio:fail network' };

let phone: FakePhone;
let isCurrent: boolean;
let failures: number;

beforeEach(() => {
  vi.useFakeTimers();
  phone = createFakePhone();
  isCurrent = true;
  failures = 0;
  // Vitest runs a function returned from `beforeEach` as cleanup after the test.
  return () => vi.useRealTimers();
});

/**
 * Without `recovering` the property is absent altogether. The player looks for its presence, so
 * `false` still marks a sound that recovers by itself.
 */
function playWord({ rate = 1, recovering }: { rate?: number; recovering?: boolean } = {}) {
  const player = createResilientAudioPlayer({
    createAudio: () =>
      Object.assign(createWordAudioContext(phone.platform), recovering === undefined ? {} : { recovering }),
    isCurrent: () => isCurrent,
    onFailure: () => (failures += 1),
    rate,
  });
  player.play('a.mp3');
  return player;
}

test('a word sounds at the wished speed, and its sound is put away at the end', () => {
  // The second `play` is ignored, since a player serves one address.
  playWord({ rate: 0.75 }).play('b.mp3');
  const [sound] = phone.sounds;
  expect(sound).toMatchObject({ src: 'a.mp3', playbackRate: 0.75, paused: false });
  sound?.fire('play');
  sound?.fire('ended');
  vi.runAllTimers();
  expect(phone.sounds).toHaveLength(1);
  expect(sound?.destroyed).toBe(true);
  expect(failures).toBe(0);
});

test('a start that the phone forgot is asked for again when the sound is ready', () => {
  playWord();
  const sound = phone.sounds[0]!;
  sound.paused = true;
  sound.fire('canplay');
  expect(sound.paused).toBe(false);
});

test('a start that fails is tried once more, and the second failure is told once', () => {
  playWord();
  phone.sounds[0]?.fire('error', broken);
  // The retry waits 150 ms: nothing new at 149, a second sound one millisecond later.
  vi.advanceTimersByTime(149);
  expect(phone.sounds).toHaveLength(1);
  vi.advanceTimersByTime(1);
  expect(phone.sounds[1]).toMatchObject({ src: 'a.mp3', paused: false });
  phone.sounds[1]?.fire('error', broken);
  vi.runAllTimers();
  expect(phone.sounds.map(({ destroyed }) => destroyed)).toEqual([true, true]);
  expect(failures).toBe(1);
});

test('a sound that breaks off after its start does not begin again', () => {
  playWord();
  phone.sounds[0]?.fire('play');
  phone.sounds[0]?.fire('error', broken);
  vi.runAllTimers();
  expect(phone.sounds).toHaveLength(1);
  expect(failures).toBe(1);
});

test('a start that never comes fails after 12 s, or after 60 s where the sound recovers by itself', () => {
  playWord();
  // 12,000 ms for the first start plus the 150 ms pause before the retry; the second start then
  // gets its own 12,000.
  vi.advanceTimersByTime(12_150);
  expect(phone.sounds).toHaveLength(2);
  vi.advanceTimersByTime(12_000);
  expect(failures).toBe(1);

  playWord({ recovering: true });
  // The wait is renewed in steps of 12 s until five of them make 60 s. The last millisecond plus
  // the 150 ms pause bring the next sound.
  vi.advanceTimersByTime(59_999);
  expect(phone.sounds).toHaveLength(3);
  vi.advanceTimersByTime(151);
  expect(phone.sounds).toHaveLength(4);
});

test('a sound that recovers by itself is not tried again when it gives up', () => {
  playWord({ recovering: false });
  phone.sounds[0]?.fire('error', broken);
  vi.runAllTimers();
  expect(phone.sounds).toHaveLength(1);
  expect(failures).toBe(1);
});

test('a learner who went on hears nothing more of the word, not even that it failed', () => {
  playWord();
  phone.sounds[0]?.fire('error', broken);
  // The retry timer still fires, but the new start finds the sound unwanted and makes no context.
  isCurrent = false;
  vi.runAllTimers();
  expect(phone.sounds).toHaveLength(1);

  isCurrent = true;
  const player = playWord();
  phone.sounds[1]?.fire('error', broken);
  // Stopping during the pause clears the retry timer. The count of 2 includes the sound from the
  // first half.
  player.stop();
  vi.runAllTimers();
  expect(phone.sounds).toHaveLength(2);
  expect(failures).toBe(0);
});
