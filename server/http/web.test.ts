/*
 * Builds a tiny app folder in the temporary directory, serves it with `serveWeb` and checks by
 * injected requests which headers and which form of a file, packed or plain, come back.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { brotliCompressSync, brotliDecompressSync } from 'node:zlib';
import Fastify from 'fastify';
import { expect, it, onTestFinished } from 'vitest';
import type { App } from './routes';
import { serveWeb } from './web';

it('serves the built app: small, kept where names carry a hash, and fresh otherwise', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'varnelo-web-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const script = 'console.log("long enough to be worth it");'.repeat(50);
  mkdirSync(join(folder, 'assets'));
  // The long cache time goes by the folder `assets`, not by the look of the name.
  writeFileSync(join(folder, 'assets/main-4f2a.js'), script);
  writeFileSync(join(folder, 'assets/main-4f2a.js.br'), brotliCompressSync(script));
  writeFileSync(join(folder, 'index.html'), '<!doctype html>');

  const app = Fastify();
  serveWeb(app as unknown as App, folder);
  const page = await app.inject('/');
  expect(page.headers).toMatchObject({ 'cache-control': 'no-cache', 'x-content-type-options': 'nosniff' });
  expect(page.headers['content-security-policy']).toContain("script-src 'self';");

  const url = '/assets/main-4f2a.js';
  const packed = await app.inject({ url, headers: { 'accept-encoding': 'gzip, br' } });
  expect(packed.headers).toMatchObject({
    'content-encoding': 'br',
    'content-type': expect.stringContaining('javascript'),
  });
  expect(packed.headers['cache-control']).toContain('immutable');
  expect(brotliDecompressSync(packed.rawPayload).toString()).toBe(script);
  // Without `accept-encoding` the plain file comes, though a packed one lies beside it.
  expect((await app.inject(url)).payload).toBe(script);
  // These 8100 characters exceed the 200 that are let through. The header is dropped before files
  // are looked up, so the script comes plain although `br` is named.
  const endless = { 'accept-encoding': 'br,'.repeat(2700) };
  expect((await app.inject({ url, headers: endless })).payload).toBe(script);
});
