/** `npm start`: from a fresh checkout to a running app. */
import { installPackages, run } from './commands.js';

installPackages();
console.log('The app is being built, which may take a minute.');
run('npm run --silent build');
await import('../dist/server.js');
