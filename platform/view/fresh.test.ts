// @vitest-environment happy-dom
import { createApp, defineComponent, h, reactive, withDirectives } from 'vue';
import { expect, it } from 'vitest';
import { fresh } from './fresh';

it('drops the taps that come right after something new, single or double, but none by the keyboard', async () => {
  const card = reactive({ no: 1 });
  const marked: number[] = [];
  const Card = defineComponent({
    render: () =>
      withDirectives(h('div', h('button', { onClick: () => marked.push(card.no) }, card.no)), [[fresh, card.no]]),
  });
  const root = document.createElement('div');
  createApp(Card).mount(root);
  const tap = (afterMs: number, detail = 1): void => {
    const click = new MouseEvent('click', { detail, bubbles: true });
    const timeStamp = performance.now() + afterMs;
    root.querySelector('button')!.dispatchEvent(Object.defineProperty(click, 'timeStamp', { value: timeStamp }));
  };

  tap(500);
  card.no = 2;
  await Promise.resolve();
  tap(0);
  tap(0, 0);
  tap(500);
  tap(0);
  tap(500, 2);
  expect(marked).toEqual([1, 2, 2]);
});
