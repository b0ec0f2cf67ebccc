/*
 * Puts a real nginx in front of a server for one road. A program that runs is looked for first,
 * and unpacked into a cache folder if there is none; it is then spawned on a configuration written
 * to a temporary folder. Starting resolves once nginx is spawned, not once it listens. The walk
 * stops it and removes the folder.
 */
import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import type { Walk } from './browser';

const UNPACKED = resolve('node_modules/.cache/varnelo/nginx');
const PLACES = ['nginx', '/usr/sbin/nginx', join(UNPACKED, 'usr/sbin/nginx')];

/**
 * A missing program gives a null status instead of throwing, so it counts as not running.
 */
const runs = (program: string, ...words: string[]): boolean => spawnSync(program, words).status === 0;

const findNginx = (): string | undefined => PLACES.find((program) => runs(program, '-v'));

/** The nginx of this machine, or else Debian's, unpacked only: installed, it would begin to serve. Nothing where neither can be had. */
export function provideNginx(): string | undefined {
  // Without openssl `startNginx` could make no certificate.
  if (!runs('openssl', 'version')) return undefined;
  const found = findNginx();
  if (found) return found;
  mkdirSync(UNPACKED, { recursive: true });
  const options = { cwd: UNPACKED, shell: true, timeout: 60_000 };
  // The `;` lets the download be tried even when the update fails.
  spawnSync('apt-get update -qq; apt-get download -qq nginx && dpkg-deb -x nginx_*.deb .', options);
  return findNginx();
}

/**
 * Port 0 has the system choose; closing the server frees the port for its real user.
 */
export async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  server.close();
  return port;
}

/** Runs `docs/nginx.conf` between these two ports, with a certificate of its own. */
export async function startNginx(walk: Walk, nginx: string, { from, to }: { from: number; to: number }): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'varnelo-nginx-'));
  // Started by root, it works as somebody else.
  chmodSync(folder, 0o755);
  const [certificate, key] = [join(folder, 'certificate.pem'), join(folder, 'key.pem')];
  spawnSync('openssl', [
    ...['req', '-x509', '-newkey', 'rsa:2048', '-nodes', '-subj', '/CN=localhost'],
    ...['-out', certificate, '-keyout', key],
  ]);
  const site = readFileSync('docs/nginx.conf', 'utf8')
    .replace('127.0.0.1:8787', `127.0.0.1:${to}`)
    .replace('listen 443', `listen 127.0.0.1:${from}`)
    .replace('learn.example;', 'localhost;')
    .replace(/\S+fullchain.pem/, certificate)
    .replace(/\S+privkey.pem/, key);
  // Paths built into nginx may lie where an ordinary user cannot write.
  const temporary = ['client_body', 'proxy', 'fastcgi', 'uwsgi', 'scgi'].map(
    (of) => `${of}_temp_path ${folder}/${of};`,
  );
  // With `daemon off` nginx stays the spawned child, so the kill below reaches it.
  writeFileSync(
    join(folder, 'nginx.conf'),
    `daemon off; pid ${folder}/pid; events {} http { access_log off; ${temporary.join(' ')}\n${site}}`,
  );
  const process: ChildProcess = spawn(nginx, ['-p', folder, '-e', 'stderr', '-c', join(folder, 'nginx.conf')], {
    stdio: ['ignore', 'ignore', 'inherit'],
  });
  walk.afterwards(async () => {
    // Waiting for the exit of a process already gone would never end.
    if (process.exitCode === null && process.kill()) await once(process, 'exit');
    rmSync(folder, { recursive: true, force: true });
  });
}
