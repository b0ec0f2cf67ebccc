// @vitest-environment happy-dom
import { type Component, createApp, defineComponent, h, nextTick, ref } from 'vue';
import { expect, it } from 'vitest';
import { mergePageHooks } from './pageHooks';
import { PageStack } from './pageStack';
import PageStage from './PageStage.vue';
import { VueStage } from './vueStage';

/**
 * A page of one paragraph and no heading, so its `textContent` is exactly the words given.
 */
const text = (words: string) => defineComponent({ render: () => h('p', words) });
/**
 * `data` throws while Vue sets the component up, which is before `beforeMount`. Opened as a page
 * itself, it therefore never gets as far as `created`, and the stack has no view of it.
 */
const broken = defineComponent({
  data(): object {
    throw new Error('no data');
  },
  render: () => null,
});

/** A stage in the document, with the errors that it reports. */
function openStage(pages: Record<string, Component>) {
  const reported: unknown[] = [];
  // The loader hands over the component at once, so the time limit and the sign of a page on its
  // way play no part in these tests.
  const stage = new VueStage(
    ({ path }) =>
      async () =>
        pages[path]!,
    (error) => reported.push(error),
  );
  // The records carry a path and nothing else: no tab pages, and no transparent ones, so only the
  // page on top is to be seen.
  const stack = new PageStack(
    Object.keys(pages).map((path) => ({ path })),
    stage,
  );
  // `stage.pages` is reactive, so whatever the stack opens or closes is drawn anew without further
  // calls.
  const app = createApp({ render: () => h(PageStage, { pages: stage.pages }) });
  mergePageHooks(app);
  // A new body takes away what an earlier test has drawn, since the tests search the whole
  // document.
  document.body.innerHTML = '<div></div>';
  app.mount(document.body.firstElementChild!);
  return { stack, reported };
}

it('leaves the other pages usable when one cannot be drawn', async () => {
  // `page` fails by itself. `part` is created properly and fails only through its child, after it
  // has already been told `onLoad` and `onShow`.
  const pages: Record<string, Component> = {
    home: text('home'),
    page: broken,
    part: defineComponent({ render: () => h('div', h(broken)) }),
    good: text('good'),
  };
  const { stack, reported } = openStage(pages);

  await stack.relaunch('/home');
  // A rejected `push` has taken its page off the stack and the stage again, and the queue goes on
  // after a failure. Otherwise the `push` of `/good` below would never run.
  for (const url of ['/page', '/part']) await expect(stack.push(url)).rejects.toThrow('could not be drawn');
  expect(reported).toEqual([new Error('no data'), new Error('no data')]);
  expect(document.body.textContent).toBe('home');
  await stack.push('/good');
  // Both texts are there because the covered page stays in the document; `textContent` does not
  // ask what is visible.
  expect(document.body.textContent).toBe('homegood');
  await stack.back();
  expect(document.body.textContent).toBe('home');
});

/** All taps are of one moment, however busy the machine is. */
async function tapAt(x: number, at: number): Promise<void> {
  // Pages that are inert are passed over, and of the remaining buttons the last one in the
  // document is taken.
  const top = [...document.querySelectorAll('[data-route]:not([inert]) button')].at(-1)!;
  const click = new MouseEvent('click', { clientX: x, clientY: 30, detail: 1, bubbles: true });
  // `timeStamp` is read-only on an event, so an own property has to cover it.
  top.dispatchEvent(Object.defineProperty(click, 'timeStamp', { value: at }));
  // `back` works through a chain of promises and Vue draws in a microtask; a timer comes after
  // both.
  await new Promise((resolve) => setTimeout(resolve));
}

it('goes back one page only when the arrow is tapped twice', async () => {
  let stack: PageStack | undefined = undefined;
  // `stack` is still undefined here. The handler reads it at the click, when the line below has
  // filled it.
  const withArrow = defineComponent({ render: () => h('button', { onClick: () => void stack?.back() }, '返回') });
  ({ stack } = openStage({ home: withArrow, list: withArrow, word: withArrow }));
  for (const url of ['/home', '/list', '/word']) await (url === '/home' ? stack.relaunch(url) : stack.push(url));
  // From home, list, word the first tap leads to list. The second comes 2 px beside it at the same
  // moment and must not close list as well.
  await tapAt(20, 1000);
  await tapAt(22, 1000);
  expect(stack.pages().map(({ route }) => route)).toEqual(['home', 'list']);
  // The moment is the same but the place is 180 px away, so this is a tap of its own and goes back
  // once more.
  await tapAt(200, 1000);
  expect(stack.pages().map(({ route }) => route)).toEqual(['home']);
});

it('keeps an impatient tap from the page that comes up under it', async () => {
  const taps: string[] = [];
  const withButton = (name: string) =>
    defineComponent({ render: () => h('button', { onClick: () => taps.push(name) }) });
  const { stack } = openStage({ round: withButton('round'), result: withButton('result') });
  await stack.relaunch('/round');
  const begunAt = performance.now();
  // Dated five seconds back, so that it cannot pass for the first half of a double tap with the
  // later ones at the same spot.
  await tapAt(20, begunAt - 5000);
  await stack.push('/result');
  const upAt = performance.now();
  // 100 ms after the page came up the tap is swallowed, 600 ms after it counts. That is why
  // `result` is listed once.
  await tapAt(20, upAt + 100);
  await tapAt(20, upAt + 600);
  expect(taps).toEqual(['round', 'result']);
});

it('names a page after its heading, and leaves the keyboard where it was on each', async () => {
  const list = defineComponent({
    render: () => [h('h1', '词本'), h('button', { id: 'row' }, 'N5'), h('input', { id: 'field' })],
  });
  const { stack } = openStage({ list, word: text('猫') });
  await stack.relaunch('/list');
  const page = document.querySelector('[data-route="list"]')!;
  expect([page.getAttribute('aria-label'), document.title]).toEqual(['词本', '词本']);
  // Each pair is the id that has the focus before leaving and the id found after the return. The
  // empty one stands for an element of the page that has no id.
  for (const [left, found] of [
    ['row', 'row'],
    // A text field would bring up the phone's keyboard.
    ['field', ''],
  ]) {
    document.getElementById(left!)!.focus();
    await stack.push('/word');
    expect(document.activeElement?.textContent).toBe('猫');
    await stack.back();
    expect([page.contains(document.activeElement), document.activeElement?.id]).toEqual([true, found]);
  }
});

it('finds the row again on which the keyboard was, in a list that is loaded anew', async () => {
  const rows = ref(['猫', '犬']);
  // `onShow` empties the list at every return, and the keys contain the number of rows. 犬 is thus
  // a new button among three rows, and only its text can lead the focus back to it.
  const list = defineComponent({
    onShow: () => (rows.value = []),
    render: () => [
      h('h1', '词本'),
      ...rows.value.map((word) => h('button', { key: `${word}${rows.value.length}` }, word)),
    ],
  });
  const { stack } = openStage({ list, word: text('猫') });
  await stack.relaunch('/list');
  const load = async (words: string[]): Promise<string | null | undefined> => {
    rows.value = words;
    await nextTick();
    // Changes are told a little later.
    await new Promise((resolve) => setTimeout(resolve));
    return document.activeElement?.textContent;
  };
  await load(['猫', '犬']);
  document.querySelectorAll('button')[1]!.focus();
  await stack.push('/word');
  await stack.back();
  // While the rows are missing, the heading holds the focus in their place.
  expect(document.activeElement?.textContent).toBe('词本');
  expect(await load(['猫', '犬', '鳥'])).toBe('犬');
});

it('leads the arrow keys round the options of a group, past those that cannot be chosen', async () => {
  const radio = (name: string, disabled = false) => h('button', { role: 'radio', disabled }, name);
  const options = defineComponent({
    render: () => h('div', { role: 'radiogroup' }, [radio('A'), radio('B', true), radio('C')]),
  });
  const { stack } = openStage({ options });
  await stack.relaunch('/options');
  document.querySelector<HTMLElement>('[role="radio"]')!.focus();
  // Only A and C can be reached. Down goes from 0 to 1, which is C; right gives 2 % 2 = 0, A; up
  // gives -1, which `at` counts from the end, C; left leads back to A. The focus moves within the
  // dispatch, so nothing is awaited.
  const reached = ['ArrowDown', 'ArrowRight', 'ArrowUp', 'ArrowLeft'].map((key) => {
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
    return document.activeElement?.textContent;
  });
  expect(reached).toEqual(['C', 'A', 'C', 'A']);
});
