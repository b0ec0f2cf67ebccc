// @vitest-environment happy-dom
import { expect, it, onTestFinished, vi } from 'vitest';
import { createApp, h, nextTick, reactive } from 'vue';
import { usePlatform } from '../../../platform/current';
import { createFakePhone } from '../../../platform/fake/fakePlatform';
import { controlsNamed, textOn } from '../../testing/mountPages';
import type { ListenWordCard } from '../../utils/listen/wordCard';
import ListenWordDetailSheet from './ListenWordDetailSheet.vue';

function enhancedSheet(card: ListenWordCard) {
  // Must come before mounting, so that the sheet runs on the clock that the swipe test moves by
  // hand.
  vi.useFakeTimers();
  const phone = createFakePhone();
  usePlatform(phone.platform);
  const told: string[] = [];
  // Each event only notes its name, so told shows which events came and in which order.
  const listeners = Object.fromEntries(
    ['Close', 'Favorite', 'Expand', 'Retry'].map((event) => [`on${event}`, () => told.push(event)]),
  );
  // Reactive, so a test can change the card while the sheet is open.
  const props = reactive({ visible: true, enhanced: true, card: { text: '食べる', ...card } });
  const root = document.body.appendChild(document.createElement('div'));
  const app = createApp({ render: () => h(ListenWordDetailSheet, { ...props, ...listeners }) });
  app.mount(root);
  // Registered here so that it also runs after a failed test; a sheet left in the body would stay
  // there for the next one.
  onTestFinished(() => {
    app.unmount();
    vi.useRealTimers();
  });
  // A control that is not there is passed over silently. The table below relies on this: it taps
  // all three buttons and sees from the events which were on offer.
  const tap = (name: string) => (controlsNamed(root, name)[0]?.click(), nextTick());
  return { phone, props, root, told, tap };
}

// The last column lists the events that the taps on favourite, full card and retry may cause, in
// that order. A card that is still loading offers none of them.
it.each<[ListenWordCard, RegExp, string[]]>([
  [{ entryId: 5, furi: '( たべる )', pos: '動詞' }, /（たべる） ?动词/, ['Favorite', 'Expand']],
  [{ entryId: 5, loading: true }, /词性待补充.*正在加载释义….*正在查询词条…/, []],
  [{ missing: true }, /暂无释义 ?待补充数据/, ['Expand']],
  [{ entryId: 5, lookupError: true, favoriteLoading: true }, /加载中(?!.*暂无释义).*词条查询暂不可用/, ['Retry']],
])('offers what can be done with %j', async (card, text, possible) => {
  const { root, told, tap } = enhancedSheet(card);
  for (const name of ['收藏单词', '完整词卡', '重新查询']) await tap(name);
  expect([textOn(root), told]).toEqual([expect.stringMatching(text), possible]);
});

// Each refused row differs from the accepted one in a single respect: 50 up is too short, 50 aside
// too slanted, 1000 ms too slow.
it.each([
  [{ up: 60, aside: 0, ms: 500 }, ['Expand']],
  [{ up: 50, aside: 0, ms: 500 }, []],
  [{ up: 60, aside: 50, ms: 500 }, []],
  [{ up: 60, aside: 0, ms: 1000 }, []],
])('opens the full card at a quick swipe straight up: %j', ({ up, aside, ms }, events) => {
  const { root, told } = enhancedSheet({ entryId: 5 });
  const head = root.querySelector('header')!;
  head.dispatchEvent(new PointerEvent('pointerdown', { clientX: 0, clientY: 500, bubbles: true }));
  vi.advanceTimersByTime(ms);
  // Y grows downwards, so a swipe of 60 up ends at 500 - 60 = 440.
  head.dispatchEvent(new PointerEvent('pointerup', { clientX: aside, clientY: 500 - up, bubbles: true }));
  expect(told).toEqual(events);
});

it('speaks its word until another is shown, and says when it cannot', async () => {
  const { phone, props, tap } = enhancedSheet({ entryId: 5 });
  await tap('播放单词发音');
  props.card.text = '飲む';
  await nextTick();
  await tap('播放单词发音');
  // The first sound was already destroyed by the change of word; the second is destroyed by its
  // own failure, which alone causes the toast.
  phone.sounds[1]!.fire('error', { errCode: -1, errMsg: '' });
  expect(phone.sounds.map(({ destroyed }) => destroyed)).toEqual([true, true]);
  expect(phone.toasts).toEqual(['发音播放失败，请重试']);
});

it('closes with a word on a temporary card that has expired', async () => {
  // The new phone has nothing stored under this key, so the sheet closes without asking for the
  // full card.
  const { phone, told, tap } = enhancedSheet({ previewKey: 'gone', temporary: true });
  await tap('查看临时词卡');
  expect([told, phone.toasts]).toEqual([['Close'], ['临时结果已失效，请重新查词']]);
});
