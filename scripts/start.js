/** `npm start`: from a fresh checkout to a running app. */
import { installPackages, run } from './commands.js';

installPackages();
run('npm run --silent build');
await import('../dist/server.js');
