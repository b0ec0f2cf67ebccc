// @vitest-environment happy-dom
import { type Component, createApp, defineComponent, h } from 'vue';
import { expect, it } from 'vitest';
import { mergePageHooks } from './pageHooks';
import { PageStack } from './pageStack';
import PageStage from './PageStage.vue';
import { VueStage } from './vueStage';

const text = (words: string) => defineComponent({ render: () => h('p', words) });
const broken = defineComponent({
  data(): object {
    throw new Error('no data');
  },
  render: () => null,
});

it('leaves the other pages usable when one cannot be drawn', async () => {
  const pages: Record<string, Component> = {
    home: text('home'),
    page: broken,
    part: defineComponent({ render: () => h('div', h(broken)) }),
    good: text('good'),
  };
  const reported: unknown[] = [];
  const stage = new VueStage(
    ({ path }) =>
      async () =>
        pages[path]!,
    (error) => reported.push(error),
  );
  const stack = new PageStack(
    Object.keys(pages).map((path) => ({ path })),
    stage,
  );
  const app = createApp({ render: () => h(PageStage, { pages: stage.pages }) });
  mergePageHooks(app);
  document.body.innerHTML = '<div></div>';
  app.mount(document.body.firstElementChild!);

  await stack.relaunch('/home');
  for (const url of ['/page', '/part']) await expect(stack.push(url)).rejects.toThrow('could not be drawn');
  expect(reported).toEqual([new Error('no data'), new Error('no data')]);
  expect(document.body.textContent).toBe('home');
  await stack.push('/good');
  expect(document.body.textContent).toBe('homegood');
  await stack.back();
  expect(document.body.textContent).toBe('home');
});
