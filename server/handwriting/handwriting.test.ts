import { existsSync } from 'node:fs';
import { encode } from 'fast-png';
import jpeg from 'jpeg-js';
import { expect, test } from 'vitest';
import type { HandwriteRecognition } from '../../contract/vocabulary/training';
import { testWord } from '../dictionary/testWord';
import { testServer, type TestLearner } from '../testing';
import { blankInk } from './ink';
import { pngOf } from './pen';
import { drawn } from './testStrokes';

async function desk() {
  const server = await testServer();
  const { dictionary, uploads } = server.house;
  dictionary.replace([testWord({ id: 1, headword: '学校', kana: 'がっこう', gloss: '学校' })]);
  async function submit(learner: TestLearner, file: Buffer, sessionId = 0, owner = learner) {
    const picture = await uploads.keep(owner.id, file);
    const request = { entry_id: 1, attachment_id: picture.id, session_id: sessionId, workbook_id: '' };
    const answer = await learner.post<HandwriteRecognition>('/workbook/handwritingKanaSubmit', request);
    return { ...answer, isKept: existsSync(uploads.placeOf(picture)) };
  }
  return { ...server, submit };
}

test('a drawing is judged, changes no word and is thrown away', async () => {
  const { learner, house, submit } = await desk();
  const me = learner();
  expect(await submit(me, pngOf(drawn('がつこう')))).toMatchObject({
    data: { correct: 1, ocr_text: 'がっこう' },
    isKept: false,
  });
  expect((await submit(me, pngOf(drawn('ねこ')))).data).toMatchObject({ correct: 0, ocr_text: 'ねこ' });
  expect(house.wordStates.of(me.id, 1)).toEqual({ familiarity: 0, mark_type: '' });
});

test('ink on a clear ground is read as on a white one', async () => {
  const { learner, submit } = await desk();
  const { width, height, cells } = drawn('がつこう');
  const data = Uint8Array.from([...cells].flatMap((cell) => [0, 0, 0, cell * 255]));
  expect((await submit(learner(), Buffer.from(encode({ width, height, data })))).data.correct).toBe(1);
});

test('a session goes on for its own learner only', async () => {
  const { learner, submit } = await desk();
  const [me, other, picture] = [learner(), learner(), pngOf(drawn('ねこ'))];
  const { session_id: mine } = (await submit(me, picture)).data;
  expect((await submit(me, picture, mine)).data.session_id).toBe(mine);
  expect((await submit(other, picture, mine)).data.session_id).toBeGreaterThan(mine);
});

const noise = Uint8Array.from({ length: 200 * 200 * 4 }, (_, at) => (at % 4 === 3 ? 255 : (at * at) % 251));

/** The header of a small picture before the pixels of a large one. */
const swollen = Buffer.concat([pngOf(blankInk(20, 20)).subarray(0, 33), pngOf(blankInk(900, 900)).subarray(33)]);

const deep = Buffer.from(encode({ width: 9, height: 9, depth: 16, channels: 1, data: new Uint16Array(81) }));

test.each([
  ['a blank picture', pngOf(drawn('')), '没有识别到假名，请重写'],
  ['a photo as PNG', Buffer.from(encode({ width: 200, height: 200, data: noise })), '没有识别到假名，请重写'],
  ['a photo as JPEG', jpeg.encode({ width: 200, height: 200, data: noise }).data, '手写图片无效，请重写后重试'],
  ['a picture that is too large', pngOf(blankInk(1001, 10)), '手写图片无效，请重写后重试'],
  ['more shades than a pad draws', deep, '手写图片无效，请重写后重试'],
  ['half a file', pngOf(drawn('ねこ')).subarray(0, 120), '手写图片无效，请重写后重试'],
  ['more pixels than the header says', swollen, '手写图片无效，请重写后重试'],
])('%s is refused', async (_name, file, msg) => {
  const { learner, submit } = await desk();
  expect(await submit(learner(), file)).toMatchObject({ code: 0, msg, isKept: false });
});

test('the picture of another learner is refused, and stays theirs', async () => {
  const { learner, submit } = await desk();
  expect(await submit(learner(), pngOf(drawn('がつこう')), 0, learner())).toMatchObject({
    msg: '手写图片无效，请重写后重试',
    isKept: true,
  });
});
