import { type Component, createApp, h, nextTick, shallowReactive } from 'vue';
import { usePlatform } from '../current';
import { createFakePhone } from '../fake/fakePlatform';

/** For tests: draws one component. `props` may be changed, and a bound value follows what the component tells. */
export async function mountView(component: Component, initial: Record<string, unknown>, bound?: string) {
  usePlatform(createFakePhone().platform);
  const props = shallowReactive<Record<string, unknown>>({ ...initial });
  if (bound) props[`onUpdate:${bound}`] = (value: unknown) => (props[bound] = value);
  document.body.innerHTML = '<div></div>';
  const app = createApp({ render: () => h(component, props) });
  app.mount(document.body.firstElementChild as Element);
  await nextTick();
  return { props, element: document.body.firstElementChild?.firstElementChild as HTMLElement };
}
