// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import type { Canvas } from '../../../../platform/platform';
import { pngOf } from '../../../../server/handwriting/pen';
import { drawn } from '../../../../server/handwriting/testStrokes';
import { newStudy, sentTo } from '../../../testing/study';
import { BATCH, enter } from '../../../testing/training';

test('a drawing that cannot be read costs no word, and the round is celebrated only once it is saved', async () => {
  const { app, server, learner } = await newStudy();
  const { dictionary, wrongWords, wordStates } = server.house;
  const ids = [dictionary.named('猫', 'ねこ')!, dictionary.named('学校', 'がっこう')!].map((hit) => hit.id);
  // Added in reverse because the round begins with the word that was added last, which makes 猫 the
  // first question.
  for (const id of [...ids].reverse()) wrongWords.add(learner.id, id);
  // Each export gives the same path, so write has to put a new picture there before it confirms.
  const canvas = { context: { fillRect() {} }, exportPng: async () => 'drawing.png' };
  app.phone.platform.media.canvas = () => canvas as unknown as Canvas;
  const write = async (word: string) => {
    app.files.set('drawing.png', pngOf(drawn(word)));
    const pad = app.root().querySelector('canvas')!;
    // The pad counts as written on only after a stroke. An empty word therefore still sends a
    // picture, unlike the bare tap on 确认 that comes first.
    for (const event of ['pointerdown', 'pointerup']) pad.dispatchEvent(new PointerEvent(event, { button: 0 }));
    await app.tap('确认');
  };
  await enter(app, '/pages/learn/training-handwrite');
  await app.tap('生词本');
  await app.tap('开始手写');
  expect(app.text()).toContain('暂无单词');
  await app.tap('错题集');
  await app.tap('开始手写');

  await app.tap('确认');
  await write('');
  expect(app.phone.toasts).toEqual(['请先手写内容', '没有识别到假名，请重写']);
  expect(app.text()).toContain('第 1 题');
  await write('ねこ');
  app.network.fail(BATCH);
  // The small っ and the voiced が are both missed, so this is read but judged wrong.
  await write('かつこう');
  expect(app.text()).toMatch(/历史答题\s?✗\s?かつこう →がっこう\s?学校\s?✓\s?ねこ.*学习记录未同步/);
  const sessions = sentTo(app, '/workbook/handwritingKanaSubmit').map((sent) => sent['session_id']);
  // The unreadable picture brings no session, so ねこ is sent with 0 as well; its answer brings the
  // 1 that the next word carries.
  expect(sessions).toEqual([0, 0, 1]);

  // The answers were kept when the save failed, so the result appears without writing anything
  // again.
  await app.tap('重试同步');
  expect(app.text()).toContain('答对 1 / 2 题');
  expect(ids.map((id) => wordStates.of(learner.id, id).mark_type)).toEqual(['known', 'unknown']);
  await app.tap('返回');
  expect(app.text()).toContain('错题集 · 2 个单词');
});
