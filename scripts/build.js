/** `npm run build`: the app into `dist/app`, the server into `dist/server.js` with its `thread.js`, and beside them the database with which a new install begins. */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { build } from 'esbuild';
import { run } from './commands.js';

await build({
  entryPoints: { server: 'server/main.ts', thread: 'server/workroom/thread.ts', fillFresh: 'server/fillFresh.ts' },
  outdir: 'dist',
  bundle: true,
  platform: 'node',
  external: ['better-sqlite3'],
  format: 'esm',
  target: 'node20',
  logLevel: 'warning',
  banner: {
    js: "import { createRequire as requireFrom } from 'node:module'; const require = requireFrom(import.meta.url);",
  },
});
const filling = spawn(process.execPath, ['dist/fillFresh.js'], { stdio: 'inherit' });
const filled = once(filling, 'exit');
run('vite build --logLevel warn');
const [status] = await filled;
process.exitCode = status ?? 1;
