/** What `npm start` and `npm test` share. Plain JavaScript without dependencies, since both run before anything is installed. */
import { spawnSync } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';
import { dirname, join } from 'node:path';

/** Nothing follows on a command that failed. */
export function run(command) {
  const { status } = spawnSync(command, { stdio: 'inherit', shell: true });
  if (status === 0) return;
  console.error(`\nFailed: ${command}`);
  process.exit(status ?? 1);
}

/** Only when package-lock.json has changed since the last time, or Node has. */
export function installPackages() {
  const installed = 'node_modules/.package-lock.json';
  const isCurrent = existsSync(installed) && statSync(installed).mtimeMs >= statSync('package-lock.json').mtimeMs;
  if (isCurrent && databaseOpens()) return;
  // The database is compiled where no ready-made one can be fetched: with the headers that came with Node, if they did.
  const nodeFolder = dirname(dirname(process.execPath));
  if (existsSync(join(nodeFolder, 'include/node/node.h'))) process.env.npm_config_nodedir ??= nodeFolder;
  run('npm ci --no-audit --no-fund');
}

/** SQLite is compiled for one version of Node. Asked in a process of its own, as one that has failed to load it may not try again. */
const databaseOpens = () =>
  spawnSync(process.execPath, ['-e', "new (require('better-sqlite3'))(':memory:')"], { stdio: 'ignore' }).status === 0;
