/*
 * Drives the controller with a fake phone and fake timers, and checks both what it reports and
 * what its sound does. A case asks for playback and then acts as the phone: `arrive` loads the
 * file and confirms the seek, `run` lets time pass, and fired events stand for mishaps. The
 * reports are merged into `seen`, which holds the latest value of each field. Unless a case
 * changes it, the unit lies at 12 to 20 s of its file, so 50 percent is 16 s.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createFakePhone, type FakeSound } from '../../../../platform/fake/fakePlatform';
import { normalizeSessionQuestions } from '../questions/examQuestion';
import { createListeningController } from './listeningController';
import { adaptLegacyListeningUnit, unitAudioSegments } from './segments';

// Comes before any controller exists, so its timeouts run on the clock that the cases advance.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Times count from the start of the file, not of the unit.
 */
const sentences = (...times: [number, number][]) =>
  times.map(([start_ms, end_ms]) => ({ start_ms, end_ms, jp_text: '文', speaker: 'FEMALE' }));

/**
 * An object for `unit` overrides single fields of a ready unit, while `null` gives a question
 * without one. `fields` are spread last and can replace anything in the row.
 */
function questionWith(fields = {}, unit: object | null = {}) {
  const ready = { id: 'u', status: 'ready', audio_url: '/u.mp3', question_nos: [1, 2], item_ids: [7] };
  const row = {
    question_no: 1,
    question_item_id: 7,
    section_code: 'listening',
    audio_binding_level: 'item',
    audio_review_status: 'approved',
    audio_timeline_status: 'approved',
    audio_timeline_version: 1,
    audio_segments: sentences([12_000, 13_000], [13_000, 14_500]),
    listening_unit: unit && { ...ready, start_ms: 12_000, end_ms: 20_000, ...unit },
    ...fields,
  };
  return normalizeSessionQuestions({ list: [row] }).list[0]!;
}

function player({ ios = false, question = questionWith() } = {}) {
  const { platform, sounds } = createFakePhone();
  const seen = { playing: false, loading: false, error: '', currentMs: 0, progress: 0, index: -1 };
  // The three reports have no field name in common, so none overwrites another's value.
  const note = (report: object) => void Object.assign(seen, report);
  const controller = createListeningController({
    createAudio: platform.media.createAudio,
    iosNativePreroll: ios,
    onState: note,
    onTime: note,
    onSegment: note,
  });
  controller.setQuestion(question, 1);
  // Looked up at each use, because after a failure the next request creates another sound.
  const sound = (): FakeSound => sounds.at(-1)!;
  return {
    controller,
    seen,
    sounds,
    sound,
    segments: unitAudioSegments(question),
    // The duration, in seconds, is set first because the handler of `canplay` compares the start
    // with it. `canplay` then lets the seek go out and `seeked` has its landing checked.
    arrive(duration = 60) {
      sound().duration = duration;
      for (const event of ['canplay', 'seeked'] as const) sound().fire(event);
    },
    /** The sound runs, and tells nothing of it. */
    run(ms: number) {
      // One turn is a millisecond. The sound moves before the clock, so a timer that fires finds
      // the new position, and the loop ends as soon as the controller pauses the sound.
      for (let passed = 0; passed < ms && !sound().paused; passed++) {
        sound().currentTime += sound().playbackRate / 1000;
        vi.advanceTimersByTime(1);
      }
    },
  };
}

it.each([0.75, 1, 2])('stops a sentence just short of the next at rate %d, and goes on from there', (rate) => {
  const { controller, seen, sound, segments, arrive, run } = player();
  controller.setRate(rate);
  controller.playSegment(segments[0]!, 0);
  // Asked for but still silent: the sound may not run before its seek is confirmed.
  expect([seen.loading, sound().paused]).toEqual([true, true]);
  arrive();
  expect(seen).toMatchObject({ playing: true, index: 0 });
  run(5000);
  // The stop comes 35 ms of listening time early, which is 35 ms times the rate in the file, and
  // one more millisecond allows for the step of `run`. At rate 2 that is from 12.928 s up to 13 s.
  expect(sound().currentTime).toSatisfy((at: number) => at >= 13 - 0.036 * rate && at < 13);
  // The position is set to the end of the sentence, not to where the sound stopped, so the next
  // start hits the second sentence exactly.
  expect(seen).toMatchObject({ playing: false, currentMs: 13_000, index: -1 });

  controller.play();
  arrive();
  run(200);
  expect(seen).toMatchObject({ playing: true, index: 1 });
});

it('parks at the end without a sound, and begins anew from there', () => {
  const { controller, seen, sounds, sound, arrive } = player();
  // At 100 percent nothing is left to play, so no sound is created even with autoplay.
  controller.seekPercent(100, true);
  expect([seen.progress, sounds]).toEqual([100, []]);
  controller.play();
  arrive();
  // A position at the end counts as over, which brings the start back to 12 s.
  expect(sound()).toMatchObject({ currentTime: 12, paused: false });
});

it.each([
  [0.15, { playing: true, currentMs: 12_150 }, 1],
  [0.25, { playing: false, error: '音频定位未完成，请重试' }, 2],
  [-0.002, { playing: false, error: '音频定位未完成，请重试' }, 2],
])('takes a seek that lands %d s off as %j', (off, state, seeks) => {
  const { controller, seen, sound, arrive } = player();
  controller.play();
  // Replaced after `play`, which creates the sound, and before `arrive`, which triggers the first
  // seek.
  const seek = (sound().seek = vi.fn((seconds: number) => void (sound().currentTime = seconds + off)));
  arrive();
  // The `seeked` from `arrive` rejects the first landing and causes the second seek. No event
  // follows that one, so the check after 300 ms has to judge it.
  if (seeks > 1) vi.advanceTimersByTime(300);
  expect(seen).toMatchObject(state);
  expect(seek).toHaveBeenCalledTimes(seeks);
});

it('seeks on iOS while it runs muted, and takes up a broken stream where it broke', () => {
  const { controller, seen, sound, arrive, run } = player({ ios: true });
  controller.seekPercent(50);
  arrive();
  // `canplay` alone does not lead to a seek here; it waits until the muted player reports that it
  // runs.
  expect(sound()).toMatchObject({ volume: 0, paused: false, currentTime: 0 });
  sound().fire('play');
  arrive();
  expect(sound()).toMatchObject({ volume: 1, paused: true, currentTime: 16 });

  controller.play();
  sound().fire('play');
  arrive();
  run(1000);
  Object.assign(sound(), { recovering: true, currentTime: 0 }).fire('waiting');
  // Longer than the 10 s of a normal load, but within the 35 s granted to a recovery.
  vi.advanceTimersByTime(30_000);
  expect([seen.loading, sound().volume]).toEqual([true, 0]);
  Object.assign(sound(), { recovering: false }).fire('play');
  arrive();
  // One second was heard from 16 s on, so playback resumes at about 17 s.
  expect([seen.playing, sound().volume, Math.round(sound().currentTime)]).toEqual([true, 1, 17]);
});

it('is heard on iOS also when a call has silenced it while it was sought', () => {
  const { controller, seen, sound, arrive } = player({ ios: true });
  controller.play();
  sound().fire('play');
  // Paused without an event, so the controller can notice it only by looking at the sound when the
  // seek is checked.
  sound().paused = true;
  arrive();
  expect([seen.playing, sound().paused, sound().volume]).toEqual([true, false, 1]);
});

// The unit needs 12 to 20 s: a file of 10 s ends before its start, 3 s lies ahead of it, and a
// file of 19 s ends before its end.
it.each<[string, (room: ReturnType<typeof player>) => void]>([
  ['音频加载超时，请点击播放重试', () => vi.advanceTimersByTime(10_000)],
  ['音频加载失败，请点击播放重试', ({ sound }) => sound().fire('error', { errCode: 1, errMsg: 'audio:fail' })],
  ['音频定位超出实际时长，请重试', ({ arrive }) => arrive(10)],
  ['音频位置异常，请重试', ({ arrive, sound }) => (arrive(), sound().seek(3), sound().fire('timeupdate'))],
  ['音频未覆盖完整范围，请重试', ({ arrive, sound }) => (arrive(19), sound().seek(19), sound().fire('ended'))],
])('says %s, and plays at the next tap', (error, mishap) => {
  const room = player();
  room.controller.play();
  mishap(room);
  expect(room.seen).toMatchObject({ playing: false, loading: false, error });
  room.controller.play();
  // The first sound was given up at the failure, so its late error must not disturb the second.
  room.sounds[0]!.fire('error', { errCode: 1, errMsg: 'late' });
  room.arrive();
  expect([room.seen.playing, room.seen.error, room.sounds[0]!.destroyed]).toEqual([true, '', true]);
});

it('keeps the place that was chosen, through another rate and a file that fails', () => {
  const { controller, seen, sound, arrive, run } = player();
  controller.play();
  arrive();
  run(2000);
  controller.pause();
  controller.seekPercent(50);
  controller.setRate(1.5);
  // While the seek is pending, the position is the one asked for, whatever the sound says.
  expect(seen).toMatchObject({ loading: true, currentMs: 16_000, progress: 50 });
  sound().fire('error', { errCode: 1, errMsg: 'audio:fail' });
  controller.play();
  arrive();
  expect(sound()).toMatchObject({ currentTime: 16, playbackRate: 1.5, paused: false });
});

it('does not wait for the half second by which a file is shorter than its unit', () => {
  // The file of 60 s is 500 ms short of a unit that begins at 0, and the end of the file then
  // counts as the end of the unit.
  const { controller, seen, sound, arrive } = player({ question: questionWith({}, { start_ms: 0, end_ms: 60_500 }) });
  controller.play();
  arrive(60);
  sound().seek(60);
  sound().fire('ended');
  expect(seen).toMatchObject({ playing: false, error: '', progress: 100 });
});

it('plays on over a question of its unit, and lets nothing play that it did not start', () => {
  const { controller, seen, sound, arrive } = player();
  controller.play();
  arrive();
  controller.setQuestion(questionWith(), 2, true);
  expect([seen.playing, sound().paused]).toEqual([true, false]);
  controller.pause();
  // Starts the sound behind the controller's back; the `play` event makes it pause the sound
  // again.
  sound().play();
  sound().fire('play');
  expect(sound().paused).toBe(true);
  controller.setQuestion(questionWith({}, { id: 'other' }), 2, true);
  expect(sound().destroyed).toBe(true);
});

// The unit spans 12,000 to 20,000 ms. One sentence that begins 10 ms early or ends 1 ms late costs
// the whole list, as does a timeline that is not approved.
it.each([
  [{ audio_segments: sentences([12_000, 20_000]) }, ['女']],
  [{ audio_segments: sentences([11_990, 13_000], [13_000, 14_000]) }, []],
  [{ audio_segments: sentences([12_000, 20_001]) }, []],
  [{ audio_timeline_status: 'pending' }, []],
])('takes of %j the sentences of %j', (fields, speakers) =>
  expect(unitAudioSegments(questionWith(fields)).map(({ speaker }) => speaker)).toEqual(speakers),
);

// 600 s match the timeline and give a unit up to 600,000 ms. Version 0 keeps the unit but loses
// the sentences; half a second more, or a binding to the set, gives neither.
it.each([
  [{}, 600_000, 2],
  [{ audio_timeline_version: 0 }, 600_000, 0],
  [{ audio_duration_sec: 600.5 }, undefined, 0],
  [{ audio_binding_level: 'set' }, undefined, 0],
])('gives a question with a file and %j a unit to %s, with %d sentences', (fields, endMs, count) => {
  const file = { audio_url: '/a.mp3', audio_attachment_id: 3, audio_duration_sec: 600, ...fields };
  const adapted = adaptLegacyListeningUnit(questionWith(file, null));
  expect([adapted.listening_unit?.['end_ms'], unitAudioSegments(adapted).length]).toEqual([endMs, count]);
});
