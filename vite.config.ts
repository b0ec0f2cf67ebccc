import tailwindcss from '@tailwindcss/vite';
import vue from '@vitejs/plugin-vue';
import { spawnSync } from 'node:child_process';
import type { Plugin, Rolldown } from 'vite';
import { defineConfig } from 'vitest/config';
import { compressAssets } from './scripts/compress.ts';
import { keepAppOnPhones } from './scripts/keptApp.ts';
import { quickSelectors } from './scripts/quickSelectors.ts';

/** The address of the back end that `npm run dev` passes requests on to. */
const backEnd = `http://127.0.0.1:${process.env['PORT'] ?? 8787}`;

/** Empty when the sources lie outside of a repository. */
const revision = spawnSync('git', ['rev-parse', '--short=12', 'HEAD'], { encoding: 'utf8' }).stdout?.trim() ?? '';

/** Stands in the page alone: within the code, each build would give all files other names, and phones would fetch them anew. */
const markBuild: Plugin = {
  name: 'mark-build',
  transformIndexHtml: () => [
    { tag: 'meta', attrs: { name: 'build', content: `${revision} ${new Date().toISOString()}` } },
  ],
};

/** What a module finds by a pattern changes with the files there, of which the cache of compiled modules knows nothing. */
const cacheNoPatterns: Plugin = {
  name: 'cache-no-patterns',
  configureVitest({ experimental_defineCacheKeyGenerator: defineKey }) {
    defineKey(({ sourceCode }) => (sourceCode.includes('import.meta.glob') ? false : undefined));
  },
};

const SHARED_BY_PAGES = 8;

/** A module goes to the first group that takes it, with all that it imports. The rest comes with its page. */
const chunkGroups: Rolldown.CodeSplittingGroup[] = [
  { name: 'start', tags: ['$initial'] },
  // A newcomer can log in before anything else is loaded.
  { name: 'door', test: /app\/pages\/(?:privacy-consent|login)\// },
  // What many pages share comes in one piece instead of some thirty small ones, each with a request of its own.
  { name: 'shared', minShareCount: SHARED_BY_PAGES },
];

export default defineConfig({
  plugins: [
    vue({ template: { transformAssetUrls: false } }),
    tailwindcss(),
    quickSelectors(),
    markBuild,
    cacheNoPatterns,
    compressAssets(),
    keepAppOnPhones(),
  ],
  define: { __VUE_PROD_HYDRATION_MISMATCH_DETAILS__: false },
  build: {
    outDir: 'dist/app',
    target: 'es2022',
    chunkSizeWarningLimit: 400,
    rolldownOptions: {
      // The first script is named as its group, which alone would not name it.
      output: { entryFileNames: 'assets/start-[hash].js', codeSplitting: { groups: chunkGroups } },
      // A build of five seconds needs no table of where they went.
      checks: { bundlerTimings: false },
    },
  },
  // Found only when a page is first opened, they would start the running app anew.
  optimizeDeps: { include: ['dompurify', 'vant'] },
  server: {
    host: '127.0.0.1',
    proxy: Object.fromEntries(['/api', '/uploads', '/phone'].map((path) => [path, { target: backEnd }])),
  },
  test: {
    environment: 'node',
    include: ['{app,platform,server,contract,scripts}/**/*.test.ts'],
    globalSetup: 'server/testingSetup.ts',
    // Costs time only where something hangs. The first test of a page also waits for its code to be compiled, and a busy machine for everything.
    testTimeout: 300_000,
    hookTimeout: 300_000,
    expect: { poll: { timeout: 300_000 } },
    silent: 'passed-only',
    // As for an app on a public host: an address of this machine is shared by nobody.
    env: { VITE_SHARE_LINK: 'https://varnelo.example/' },
    // Most of a page test's time goes into compiling what it imports: a second run takes that from the disk.
    experimental: { fsModuleCache: true },
    server: { deps: { inline: ['vant'] } },
  },
});
