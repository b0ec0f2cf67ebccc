import { existsSync } from 'node:fs';
import { join } from 'node:path';
import serveFiles from '@fastify/static';
import type { App } from './routes';
import { projectFolder } from '../settings';

const appFolder = join(projectFolder, 'dist/app');

/** The app runs its own scripts alone. Styles stand in elements too; pictures, sounds and uploads also pass through object URLs. */
const CONTENT_SECURITY_POLICY = [
  "default-src 'self'",
  "script-src 'self'",
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data: blob:",
  "font-src 'self' data:",
  "media-src 'self' data: blob:",
  "connect-src 'self' data: blob:",
  "worker-src 'self' blob:",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'self'",
  "frame-ancestors 'none'",
].join('; ');

/** Browsers name four or five ways of packing. The header is read letter by letter for each file, and again for each way. */
const LONGEST_ACCEPT_ENCODING = 200;

/** The built app, and beside it the pictures, sounds and documents that ship with it. */
export function serveWeb(app: App, folder = appFolder): void {
  app.addHook('onRequest', async ({ headers }) => {
    if ((headers['accept-encoding']?.length ?? 0) > LONGEST_ACCEPT_ENCODING) delete headers['accept-encoding'];
  });

  app.register(serveFiles, {
    root: join(projectFolder, 'public/static'),
    prefix: '/static/',
    decorateReply: false,
    index: false,
    maxAge: '1h',
    setHeaders: (reply) => reply.setHeader('x-content-type-options', 'nosniff'),
  });

  if (!existsSync(join(folder, 'index.html'))) {
    app.get('/', async (_request, reply) => reply.status(503).send('The app is not built yet: run "npm run build".\n'));
    return;
  }
  app.register(serveFiles, {
    root: folder,
    decorateReply: false,
    preCompressed: true,
    cacheControl: false,
    setHeaders(reply, file) {
      // The build puts a hash into the names below assets/: such a file never changes. All else is asked for again.
      const hashed = file.startsWith(join(folder, 'assets'));
      reply.setHeader('cache-control', hashed ? 'public, max-age=31536000, immutable' : 'no-cache');
      reply.setHeader('content-security-policy', CONTENT_SECURITY_POLICY);
      reply.setHeader('x-content-type-options', 'nosniff');
      reply.setHeader('referrer-policy', 'no-referrer');
    },
  });
}
