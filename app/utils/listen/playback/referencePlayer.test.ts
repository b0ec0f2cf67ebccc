/*
 * Runs `ReferencePlayer` on a fake phone to check when it is heard, ends or fails. `playing` asks
 * for a play at once, but the sound starts only when a test fires `canplay`; `report` then sets a
 * position and fires `timeupdate` in one step, and `told` gathers the callbacks in order.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { usePlatform } from '../../../../platform/current';
import { createFakePhone } from '../../../../platform/fake/fakePlatform';
import { duckPlaybackVolume } from '../../voiceCapture/duckPlaybackVolume';
import { ReferencePlayer } from './referencePlayer';

/** A phone that goes only where the test says, whatever it is told. */
function playing(startMs = 5000, endMs = 8000, offsetS = 0) {
  // The player times a seek by `Date.now`, so the clock must be faked before `play`.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const phone = createFakePhone();
  usePlatform(phone.platform);
  const told: string[] = [];
  const player = new ReferencePlayer({ failureText: '失败' });
  player.play(
    { url: 'a.mp3', startMs, endMs },
    { offsetS, onEnd: () => told.push('end'), onError: () => told.push('error') },
  );
  const sound = phone.sounds[0]!;
  const report = (seconds: number) => Object.assign(sound, { currentTime: seconds }).fire('timeupdate');
  return { phone, player, sound, told, report };
}

it('is silent until the phone is where it was sent, also after it has jumped back by itself', () => {
  const { player, sound, told, report } = playing();
  sound.fire('canplay');
  // Short of 5 or beyond 8.5 stays silent, and 5.1 has arrived. The second 0 is below 4.5, so the
  // player aims again at its last position, 6, which 6.1 satisfies.
  const volumes = [0, 9, 5.1, 6, 0, 6.1].map((seconds) => (report(seconds), sound.volume));
  expect(volumes).toEqual([0, 0, 1, 1, 0, 1]);
  report(8);
  sound.fire('ended');
  // `ended` adds no second 'end', since reaching 8 has already paused the player and used up
  // `onEnd`; without that, `resume` refuses.
  expect([told, sound.paused, player.resume()]).toEqual([['end'], true, false]);
});

it('says that the network is slow, and gives up on a place that is not reached in 15 seconds', () => {
  const { phone, sound, told, report } = playing();
  sound.fire('canplay');
  vi.advanceTimersByTime(15_000);
  report(1);
  expect(told).toEqual([]);
  // The limit must be exceeded: exactly 15,000 ms still waits, one more fails.
  vi.advanceTimersByTime(1);
  report(1);
  expect([told, phone.toasts, sound.destroyed]).toEqual([['error'], ['网络较慢，正在加载…', '失败'], true]);
  vi.advanceTimersByTime(60_000);
  expect(phone.toasts).toHaveLength(2);
});

it('plays a stretch without an end until its file ends, and an offset past an end for a last moment', () => {
  const open = playing(0, 0);
  open.sound.fire('canplay');
  expect(open.sound.volume).toBe(1);
  open.report(99);
  open.sound.fire('ended');
  expect(open.told).toEqual(['end']);

  const late = playing(5000, 8000, 60);
  late.sound.fire('canplay');
  // 5 + 60 is cut to 0.01 before the end at 8.
  expect(late.sound.currentTime).toBeCloseTo(7.99);
});

it('lets nothing begin after a pause or a stop that came before the file', () => {
  const { player, sound } = playing();
  player.pause();
  sound.fire('canplay');
  expect(sound.paused).toBe(true);
  // The pause left the play waiting, so `resume` can start it from 5.
  player.resume();
  expect([sound.paused, sound.currentTime]).toEqual([false, 5]);

  const stopped = playing();
  stopped.player.stop();
  stopped.sound.fire('canplay');
  expect(stopped.sound).toMatchObject({ paused: true, destroyed: true });
});

it('is turned down and up again by its true volume while a seek is silenced', () => {
  const { player, sound, report } = playing();
  let restore = () => {};
  player.withTrueVolume((audio) => (restore = duckPlaybackVolume(audio)));
  // The lowered volume is set aside under the silence, and comes out once 5 is reached.
  expect(sound.volume).toBe(0);
  report(5);
  expect(sound.volume).toBe(0.7);
  player.seek(2);
  player.withTrueVolume(restore);
  report(7);
  expect(sound.volume).toBe(1);
});
