/*
 * Checks the joining of sounds and the digest of scripts on made-up values, so neither Open JTalk
 * nor an encoder has to run.
 */
import { expect, it } from 'vitest';
import { digestScript, joinSounds, type Script } from './recording';

it('tells where each line lies in the joined sound, with silence everywhere else', () => {
  const tone = (level: number, length: number) => ({ samples: new Int16Array(length).fill(level), rate: 2000 });
  const pieces = [
    { sound: tone(1, 3), pauseMs: 2 },
    { sound: tone(2, 2), pauseMs: 1 },
  ];
  const { sound, times } = joinSounds(pieces, 1);
  // A millisecond is two samples here. The first tone ends at 2.5 ms, rounded up to 3; the second
  // starts at 4.5 ms, rounded down to 4.
  expect([...sound.samples]).toEqual([0, 0, 1, 1, 1, 0, 0, 0, 0, 2, 2, 0, 0]);
  expect(times).toEqual([
    { startMs: 1, endMs: 3 },
    { startMs: 4, endMs: 6 },
  ]);
});

it('knows a script again, and every change of it that can be heard', () => {
  const line = { speaker: 'woman', text: 'はい。', pauseMs: 700 } as const;
  const script: Script = { lines: [line], pace: 1, leadMs: 300 };
  const changed: Partial<Script>[] = [
    {},
    { pace: 0.9 },
    { leadMs: 0 },
    { lines: [line, line] },
    { lines: [{ ...line, speaker: 'man' }] },
    { lines: [{ ...line, text: 'いいえ。' }] },
    { lines: [{ ...line, pauseMs: 800 }] },
  ];
  // The empty change stands for the script itself, so each other change must differ from it too.
  expect(new Set(changed.map((change) => digestScript({ ...script, ...change }))).size).toBe(changed.length);
  expect(digestScript(structuredClone(script))).toBe(digestScript(script));
});
