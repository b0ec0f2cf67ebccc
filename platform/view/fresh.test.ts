// @vitest-environment happy-dom
import { createApp, defineComponent, h, reactive, withDirectives } from 'vue';
import { expect, it } from 'vitest';
import { fresh } from './fresh';

it('drops the taps that come right after something new, but none by the keyboard, and no steady ones that bring it up themselves', async () => {
  const card = reactive({ no: 1 });
  const marked: number[] = [];
  let bringsNext = false;
  const mark = () => {
    marked.push(card.no);
    card.no += Number(bringsNext);
  };
  const Card = defineComponent({
    render: () => withDirectives(h('div', h('button', { onClick: mark }, card.no)), [[fresh, card.no]]),
  });
  const root = document.body.appendChild(document.createElement('div'));
  createApp(Card).mount(root);
  const start = performance.now();
  const tap = (atMs: number, detail = 1): void => {
    const click = new MouseEvent('click', { detail, bubbles: true });
    const timeStamp = start + atMs;
    root.querySelector('button')!.dispatchEvent(Object.defineProperty(click, 'timeStamp', { value: timeStamp }));
  };

  const drawn = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(() => setTimeout(resolve))));
  await drawn();
  for (const [at, detail] of [[100], [300, 2], [310, 0], [900], [1200]]) tap(at!, detail);
  expect(marked.splice(0)).toEqual([1, 1, 1]);

  bringsNext = true;
  for (const at of [2000, 2250, 2500, 2600, 2750, 2969, 3400]) {
    tap(at);
    await drawn();
  }
  expect(marked).toEqual([1, 2, 3, 4, 5]);
});
