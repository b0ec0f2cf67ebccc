import { exec } from 'node:child_process';
import { promisify } from 'node:util';

/**
 * `npm run check`: format, lint, imports, types and pictures, which know nothing of each other, at the same time. Only what is wrong is told.
 * With folders or files behind it, format and lint look at these alone: the rest is quick.
 */
const asked = process.argv.slice(2).join(' ');
const commands = [
  `prettier --check ${asked || '.'} --log-level warn`,
  `eslint ${asked || '.'} --max-warnings 0`,
  `eslint -c eslint.promises.js ${asked || 'app platform server scripts e2e'}`,
  'tsx scripts/imports/main.ts',
  'vue-tsc -p .',
  'tsx scripts/icons/make.ts --check',
];

const run = promisify(exec);
const MAX_OUTPUT_BYTES = 10_000_000;

await Promise.all(
  commands.map((command) =>
    run(command, { maxBuffer: MAX_OUTPUT_BYTES }).catch(({ stdout, stderr }: { stdout: string; stderr: string }) => {
      console.error(`${command}\n${stdout}${stderr}`);
      process.exitCode = 1;
    }),
  ),
);
