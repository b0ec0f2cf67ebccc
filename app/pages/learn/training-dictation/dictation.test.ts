// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { newStudy } from '../../../testing/study';
import { enter, marksOf, spokenOn, trainingOn } from '../../../testing/training';

const DICTATION = '/pages/learn/training-dictation';

test('each word is heard, its meaning chosen among four, and the round is saved', async () => {
  const study = await newStudy();
  const { app, server, learner, entryIds } = study;
  const choose = async (isRight: boolean) => {
    const { cn } = trainingOn(app).round!.word;
    const options = app.controls(/^选项/);
    expect(options).toHaveLength(4);
    // Comparing the match with isRight serves both cases: true finds the option with the word's
    // own meaning, false the first one with another meaning.
    options.find((option) => (option.lastElementChild!.textContent === cn) === isRight)!.click();
    await app.tap('确认');
  };
  await enter(app, `${DICTATION}?count=3`);
  await app.tap('开始听写 (3词)');
  // Confirming without a choice must leave the word open, as the round goes on with it below.
  await app.tap('确认');
  expect(app.phone.toasts).toEqual(['请先选择答案']);

  await choose(true);
  // A right answer moves on by itself after two seconds, so after one the countdown still shows 1.
  await app.pass({ seconds: 1 });
  expect(app.text()).toMatch(/回答正确！.*1 秒后自动进入下一词…/);
  await app.pass({ seconds: 1 });
  // A wrong answer stays until the button is tapped.
  await choose(false);
  expect(app.text()).toContain('答案有误 · 正确答案');
  await app.tap('下一词');
  // The third word is finished without an answer and counts as wrong: one of three is 33%, and the
  // marks are known, unknown, unknown, with the fourth word untouched.
  await app.tap('完成');
  await app.pass({ seconds: 2 });

  expect(app.text()).toMatch(/听写练习完成！.*33%/);
  expect(spokenOn(app)).toEqual(entryIds.slice(0, 3));
  expect(marksOf(study, 4)).toBe('kuu-');
  expect(server.house.studyEvents.sum(learner.id, 'dictations')).toBe(3);
});

test('a word with nothing to choose from starts no round', async () => {
  // The other options have to come from other words, and this book has none.
  const { app } = await newStudy({ words: 1 });
  await enter(app, DICTATION);
  await app.tap('开始听写');
  expect(app.phone.toasts).toEqual(['可用释义不足，请加载词本或更换范围后重试']);
});

test('a word that cannot be heard says so', async () => {
  // Four words are just enough for the four options, so only the sound can go wrong.
  const { app } = await newStudy({ words: 4 });
  await enter(app, `${DICTATION}?count=3`);
  await app.tap('开始听写');
  app.phone.sounds[0]!.fire('error', { errCode: 10003, errMsg: 'audio:fail cannot open the file' });
  expect(app.phone.toasts).toEqual(['发音加载失败，请稍后重试']);
});
