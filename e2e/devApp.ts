import { createServer } from 'vite';
import type { Walk } from './browser';

/**
 * The app as it runs while it is worked on: it can pose as a phone (`?device=ios`), and its modules can be loaded one by one. Passes requests
 * on to a running server, and answers its own address.
 */
export async function startDevApp(walk: Walk, server: string): Promise<string> {
  const paths = ['/api', '/uploads', '/phone'];
  const app = await createServer({
    server: {
      host: '127.0.0.1',
      port: 0,
      hmr: false,
      watch: null,
      proxy: Object.fromEntries(paths.map((path) => [path, { target: server }])),
    },
    logLevel: 'error',
  });
  await app.listen();
  walk.afterwards(() => app.close());
  return app.resolvedUrls?.local[0] ?? '';
}
