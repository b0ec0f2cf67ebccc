/*
 * Drives `PlayOnceAudio` and its stored checkpoints with a fake phone and fake timers. The tests
 * set a sound's position and fire its events by hand, so they can act out players that skip
 * "ended" or ignore a start time. What the player reports is gathered in `state`, while
 * `phone.sounds` keeps the sound contexts in the order they were made.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { usePlatform } from '../../../../platform/current';
import { createFakePhone } from '../../../../platform/fake/fakePlatform';
import { audioIdentityOf, readAudioCheckpoint, saveAudioCheckpoint } from './audioCheckpoints';
import { PlayOnceAudio, type PlayOnceState } from './playOnceAudio';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function examRoom() {
  const phone = createFakePhone();
  usePlatform(phone.platform);
  const state: PlayOnceState = { status: 'none', seconds: 0 };
  const { createAudio } = phone.platform.media;
  const player = new PlayOnceAudio({ createAudio, onState: (next) => Object.assign(state, next), onError() {} });
  // The newest context, looked up at each call, because loading another recording or retrying a
  // failed one makes a new one.
  const sound = () => phone.sounds.at(-1)!;
  return {
    phone,
    state,
    player,
    sound,
    start(name: string) {
      player.load({ sessionId: '7', identity: name, url: `/${name}.mp3`, durationSec: 300 });
      player.play();
    },
    // The position is set before the events fire, since the player's handlers read it from the
    // context.
    hearUntil(currentTime: number) {
      Object.assign(sound(), { currentTime, duration: 300 });
      sound().fire('play');
      sound().fire('timeupdate');
    },
    sounding: () => phone.sounds.filter(({ paused, destroyed }) => !paused && !destroyed).map(({ src }) => src),
  };
}

it('goes on where it was after a visit to a recording that was heard, which stays silent', () => {
  const { start, hearUntil, sound, sounding, state } = examRoom();
  start('a');
  // No "ended" comes.
  hearUntil(300);
  expect(state).toEqual({ status: 'completed', seconds: 300 });
  start('b');
  hearUntil(95);
  // b is already current and started, so neither `load` nor `play` changes anything.
  start('b');
  expect(state).toEqual({ status: 'playing', seconds: 95 });

  start('a');
  // Loading a saves b at 95 and destroys its context. As a is completed, none is opened for it,
  // and nothing sounds.
  expect([state, sounding()]).toEqual([{ status: 'completed', seconds: 300 }, []]);
  start('b');
  expect([sound().startTime, sounding()]).toEqual([95, ['/b.mp3']]);
});

it('seeks for a player that starts at 0 anyway, short of the end, and never in the recording that came next', () => {
  const { start, sound, phone } = examRoom();
  saveAudioCheckpoint('7', 'a', { position: 299.9 });
  start('a');
  sound().fire('canplay');
  vi.advanceTimersByTime(200);
  // The saved 299.9 is cut to 300 - 0.25 = 299.75, and the seek comes 200 ms after "canplay".
  expect(sound().currentTime).toBe(299.75);

  saveAudioCheckpoint('7', 'b', { position: 40 });
  start('b');
  sound().fire('canplay');
  // Closing b clears its pending seek, so neither b nor c moves from 0.
  start('c');
  vi.advanceTimersByTime(200);
  expect(phone.sounds.slice(1).map(({ currentTime }) => currentTime)).toEqual([0, 0]);
});

it('saves its place now and then, and tries a failed recording again from the furthest', () => {
  const { start, hearUntil, sound, state, player } = examRoom();
  const saved = () => readAudioCheckpoint('7', 'a').position;
  start('a');
  hearUntil(10);
  hearUntil(11);
  // The first "timeupdate" saves at once. Second 11 comes at the same fake time, inside the 1800
  // ms interval, so 10 stays.
  expect(saved()).toBe(10);
  vi.advanceTimersByTime(1800);
  hearUntil(12);
  expect(saved()).toBe(12);

  hearUntil(13);
  // Failing saves 13 before the context is closed, so the next `play` opens a new one that starts
  // there.
  sound().fire('error', { errCode: 10002, errMsg: 'audio:fail network' });
  expect(state.status).toBe('failed');
  player.play();
  expect(sound()).toMatchObject({ startTime: 13, paused: false, destroyed: false });
});

it('counts a recording that the network holds up as failed, but not one that was paused', () => {
  const { start, hearUntil, state, player } = examRoom();
  start('a');
  vi.advanceTimersByTime(19_000);
  hearUntil(10);
  vi.advanceTimersByTime(20_000);
  player.pause();
  // Pausing stops the stall watch, so a minute of silence is no failure. Playing again restarts
  // it, and the 10 seconds heard survive the failure.
  vi.advanceTimersByTime(60_000);
  expect(state.status).toBe('ready');
  player.play();
  vi.advanceTimersByTime(20_000);
  expect(state).toEqual({ status: 'failed', seconds: 10 });
});

it('keeps the furthest place of the 96 newest recordings, also from a record stored as text', () => {
  const { phone } = examRoom();
  phone.platform.storage.set('exam_listening_audio_v1_7', JSON.stringify({ tracks: { old: { position: 45 } } }));
  // The lower position 30 doesn't replace 45, but the duration is added.
  saveAudioCheckpoint('7', 'old', { position: 30, duration: 80 });
  expect(readAudioCheckpoint('7', 'old')).toEqual({ completed: false, position: 45, duration: 80 });
  for (let count = 0; count < 96; count++) {
    vi.advanceTimersByTime(1);
    saveAudioCheckpoint('7', `new${count}`, { position: 1 });
  }
  // 1 old and 96 new recordings are one too many: the old one is dropped and reads as 0, while
  // new0 stays.
  expect(['old', 'new0'].map((name) => readAudioCheckpoint('7', name).position)).toEqual([0, 1]);
});

it.each([
  [{ audio_url: '/a.mp3?x=1' }, 'audio|/a.mp3'],
  [{ audio_url: '/a.mp3', audio_identity: ' own ' }, 'own'],
  [{ audio_url: '/a.mp3', audio_attachment_id: 9, audio_binding_level: 'set', question_item_id: 77 }, 'set:9'],
  [{ audio: '/a.mp3', audio_attachment_id: 9, audio_binding_level: 'Item', item_id: 77 }, 'item:77:attachment:9'],
  [{ audio_identity: 'own' }, ''],
])('knows the recording of %j as %j', (question, identity) => expect(audioIdentityOf(question)).toBe(identity));
