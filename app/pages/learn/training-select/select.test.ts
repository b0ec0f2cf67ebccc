// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { newApp } from '../../../testing/openApp';
import { newStudy } from '../../../testing/study';
import { enter } from '../../../testing/training';

const PAGE = '/pages/learn/training-select';

// Without a type the page offers all modes. The word "constructor" is a name that plain objects
// inherit, so a careless lookup in the table would find something for it.
test.each([
  ['', '选择训练方式', 3],
  ['spell', '拼写练习', 1],
  ['constructor', '训练模式', 0],
])('the type "%s" is titled %s and offers %i modes', async (type, title, modes) => {
  const app = await newApp();
  await app.open(`${PAGE}?type=${type}`);
  expect(app.root().querySelector('h1')!.textContent.trim()).toBe(title);
  // The description of each mode card contains 假名, which makes the matches a count of the cards.
  expect(app.controls(/假名/)).toHaveLength(modes);
});

test('the number that was chosen reaches the training page', async () => {
  const { app } = await newStudy();
  await enter(app, PAGE);
  await app.tap('自定义');
  await app.fill('输入练习数量', '7');
  await app.tap('确定');
  await app.tap('听写训练');
  expect(app.text()).toContain('开始听写 (7词)');
});
