import { spawn } from 'node:child_process';

/** `npm run dev`: the back end, started anew when its code changes, and the app with hot updates, which passes requests on to it. */
const port = process.env['PORT'] ?? '8787';
const env = { ...process.env, PORT: port, VARNELO_SIMULATED_IDENTITIES: '1' };

const programs = ['tsx watch server/main.ts', 'vite'].map((command) =>
  spawn(`npx ${command}`, { env, stdio: 'inherit', shell: true }),
);

for (const program of programs) {
  program.on('exit', (code) => {
    for (const other of programs) other.kill();
    process.exitCode ||= code ?? 0;
  });
}
