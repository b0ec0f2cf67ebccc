/*
 * Runs the list command on a test server and judges it by the lines it prints, which a spy on
 * console.log catches.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { testServer } from '../testing';
import { feedbackCommands } from './commands';

it('lists feedback page by page, or only what nobody has answered', async () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  const { house, learner } = await testServer();
  const { id: author } = learner();
  // One hundred fit on a page, so 102 leave two for the second.
  for (let number = 1; number <= 102; number += 1) house.feedback.add(author, 'other', `第${number}条`);
  house.feedback.answer(102, '谢谢');
  const list = (...words: string[]) => {
    // Forgets the lines of the previous run, or they would be counted again.
    log.mockClear();
    void feedbackCommands['feedback list']!.run(house, ...words);
    return log.mock.calls.map(([line]) => /第\d+条|page.*/.exec(String(line))?.[0]);
  };

  expect([list().slice(0, 2), list().at(-1), list('2')]).toEqual([
    ['第102条', '第101条'],
    'page 2.',
    ['第2条', '第1条'],
  ]);
  // With number 102 answered, 101 are open, which leaves a single one for page 2.
  expect([list('open')[0], list('open', '2')]).toEqual(['第101条', ['第1条']]);
  expect(() => list('all')).toThrow('no page');
});
