/**
 * `npm test`: everything that must hold on `main`, from a fresh checkout. Plain JavaScript without dependencies, since it runs before
 * anything is installed.
 */
import { spawnSync } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';

const steps = [
  ['format, lint, types, pictures', 'npm run --silent check'],
  ['unit tests', 'npm run --silent unit'],
  ['build', 'npm run --silent build'],
  ['browser roads', 'npm run --silent e2e'],
];

const run = (command) => spawnSync(command, { stdio: 'inherit', shell: true }).status === 0;

const installed = 'node_modules/.package-lock.json';
if (!existsSync(installed) || statSync(installed).mtimeMs < statSync('package-lock.json').mtimeMs) {
  if (!run('npm ci --no-audit --no-fund')) process.exit(1);
}
for (const [name, command] of steps) {
  const start = Date.now();
  console.log(`\n— ${name}`);
  if (!run(command)) {
    console.error(`\nFailed: ${name}`);
    process.exit(1);
  }
  console.log(`  ${((Date.now() - start) / 1000).toFixed(1)} s`);
}
