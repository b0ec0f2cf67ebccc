import { tsImport } from 'tsx/esm/api';

/** In development and in tests a thread begins with its source. */
await tsImport('./thread.ts', import.meta.url);
