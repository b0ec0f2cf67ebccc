import { type ChildProcess, spawn } from 'node:child_process';

/** `npm run dev`: the back end, started anew when its code changes, and the app with hot updates, which passes requests on to it. */
const port = process.env['PORT'] ?? '8787';
const env = { ...process.env, PORT: port, VARNELO_SIMULATED_IDENTITIES: '1' };

// Started without a shell or npx between, which would not pass an end on to them.
const start = (words: string[], output: 'inherit' | 'ignore'): ChildProcess =>
  spawn(process.execPath, words, { env, stdio: ['inherit', output, 'inherit'] });
const programs = [
  // Its address leads to the app as it was last built, and only the other one is to be opened.
  start(['node_modules/tsx/dist/cli.mjs', 'watch', 'server/main.ts'], 'ignore'),
  start(['node_modules/vite/bin/vite.js'], 'inherit'),
];

const end = (): void => programs.forEach((program) => program.kill());
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, end);
for (const program of programs) {
  program.on('exit', (code) => {
    end();
    process.exitCode ||= code ?? 0;
  });
}
