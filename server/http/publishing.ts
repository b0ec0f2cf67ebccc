import type { Clock } from '../clock';
import { Refusal } from './refusal';
import type { App } from './routes';

declare module 'fastify' {
  interface FastifyContextConfig {
    /** The learner writes something that other people will read. Study and exam answers never do. */
    publishes?: boolean;
  }
}

/** Far more than anybody types, over all kinds of text together. */
const TEXTS_A_MINUTE = 30;
const MINUTE_MS = 60_000;

/** Keeps one account from flooding the others. */
export function limitPublishing(api: App, clock: Clock): void {
  let minute = 0;
  const published = new Map<number, number>();
  api.addHook('preHandler', async ({ routeOptions, learner }) => {
    if (!routeOptions.config.publishes) return;
    const now = Math.floor(clock.now() / MINUTE_MS);
    if (now !== minute) published.clear();
    minute = now;
    const count = (published.get(learner.id) ?? 0) + 1;
    if (count > TEXTS_A_MINUTE) throw new Refusal('发布太频繁了，请稍后再试');
    published.set(learner.id, count);
  });
}
