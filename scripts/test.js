/** `npm test`: everything that must hold on `main`, from a fresh checkout. */
import { installPackages, run } from './commands.js';

const steps = [
  ['format, lint, types, pictures', 'npm run --silent check'],
  ['unit tests', 'npm run --silent unit'],
  ['build', 'npm run --silent build'],
  ['browser roads', 'npm run --silent e2e'],
];

installPackages();
for (const [name, command] of steps) {
  const start = Date.now();
  console.log(`\n— ${name}`);
  run(command);
  console.log(`  ${((Date.now() - start) / 1000).toFixed(1)} s`);
}
