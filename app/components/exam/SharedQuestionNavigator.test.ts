// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { createApp, h } from 'vue';
import SharedQuestionNavigator from './SharedQuestionNavigator.vue';

/**
 * The component sits inside a render function, so that `onSelect` is passed as a listener and its
 * calls are recorded.
 */
function show(props: Record<string, unknown>) {
  const root = document.createElement('div');
  const onSelect = vi.fn();
  createApp({ render: () => h(SharedQuestionNavigator, { ...props, primary: 'blue', onSelect }) }).mount(root);
  return { chips: [...root.querySelectorAll('button')], root, onSelect };
}

// The current question is given as '4' and still matches the number 4. A blank text and an empty
// list are no answers, but 0 is one, being the index of the first option.
it('marks the current question and those that are answered, also with the first option', () => {
  const { chips, onSelect } = show({ numbers: [3, 4, 5, 6], current: '4', answers: { 4: ' ', 5: 0, 6: [] } });
  expect(chips.map(({ textContent, style }) => [textContent?.trim(), style.background, style.color])).toEqual([
    ['3', '', ''],
    ['4', 'blue', '#fff'],
    ['5已答', '', 'blue'],
    ['6', '', ''],
  ]);
  chips[2]?.click();
  // The number of the question in the paper is passed on, not its place among the chips.
  expect(onSelect).toHaveBeenCalledWith(5);
  expect(chips[2]?.getAttribute('aria-label')).toBe('共用材料 · 选择小题，试卷第 5 题，已答');
});

// A single number leaves nothing to choose between, so nothing is rendered.
it('stays away from a question that shares nothing', () => {
  expect(show({ numbers: [3] }).root.children).toHaveLength(0);
});
