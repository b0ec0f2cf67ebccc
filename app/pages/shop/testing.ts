import { customerOf } from '../../../server/shop/testShop';
import { newApp, type TestApp } from '../../testing/openApp';

/** A phone whose app is not open yet, and what its learner has done in the mall. */
export async function newCustomer() {
  const app = await newApp();
  return { app, shop: app.server.house.shop, ...customerOf(app.server.house, app.learner.id) };
}

/** The queries with which a path was asked for. */
export const queriesOf = (app: TestApp, path: string): Record<string, string>[] =>
  app.phone.asked(path).map(({ url }) => Object.fromEntries(new URL(url, 'http://phone.test').searchParams));

/** Nothing has a size here, so any scrolling is at the end: as if the learner had come from far above. */
export async function scrollToEnd(app: TestApp): Promise<void> {
  const area = app.root().querySelector('.overscroll-contain')!;
  for (const scrollHeight of [5000, 1]) {
    Object.defineProperty(area, 'scrollHeight', { value: scrollHeight, configurable: true });
    area.dispatchEvent(new Event('scroll'));
  }
  await app.settle();
}
