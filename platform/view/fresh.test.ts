// @vitest-environment happy-dom
import { createApp, defineComponent, h, reactive, withDirectives } from 'vue';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { fresh } from './fresh';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('drops taps right after something new, but none by the keyboard, and no steady ones that bring it up themselves', async () => {
  const card = reactive({ no: 1 });
  const marked: number[] = [];
  let bringsNext = false;
  // With `bringsNext`, a tap that gets through changes the key, so the card counts as brought up
  // by that tap.
  const mark = () => {
    marked.push(card.no);
    card.no += Number(bringsNext);
  };
  const Card = defineComponent({
    render: () => withDirectives(h('div', h('button', { onClick: mark }, card.no)), [[fresh, card.no]]),
  });
  const root = document.body.appendChild(document.createElement('div'));
  createApp(Card).mount(root);
  const tapAfter = async (ms: number, detail = 1): Promise<void> => {
    await vi.advanceTimersByTimeAsync(ms);
    const click = new MouseEvent('click', { detail, bubbles: true });
    // The directive compares this stamp with `performance.now()`, so both must follow the fake
    // clock.
    Object.defineProperty(click, 'timeStamp', { value: performance.now() });
    root.querySelector('button')!.dispatchEvent(click);
  };

  await tapAfter(200);
  // At 400 ms it would be late enough by itself, but as the second half of the tap dropped at 200
  // it goes too. The click with `detail` 0 passes at the same moment.
  await tapAfter(200, 2);
  await tapAfter(0, 0);
  await tapAfter(400);
  await tapAfter(300);
  expect(marked.splice(0)).toEqual([1, 1, 1]);

  bringsNext = true;
  // Gaps count from the tap that brought the card up: 100 is dropped, then 150 makes 250 and
  // passes the limit of 230; 219 is dropped again.
  for (const gap of [1000, 250, 250, 100, 150, 219, 400]) await tapAfter(gap);
  expect(marked).toEqual([1, 2, 3, 4, 5]);
});
