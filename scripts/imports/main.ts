import { readdirSync, readFileSync } from 'node:fs';
import { findCircles, findUnusedExports, findUnusedMembers, type Sources } from './graph';

/** Names every circle of imports, and every export and member of a component that nobody uses. Types count too, which ESLint's rules pass over. */
const FOLDERS = ['app', 'contract', 'e2e', 'platform', 'scripts', 'server'];

const files = [
  ...readdirSync('.').filter((name) => name.endsWith('.config.ts')),
  ...FOLDERS.flatMap((folder) =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' }).map((name) => `${folder}/${name}`),
  ),
].filter((file) => /\.(ts|vue)$/.test(file));
const sources: Sources = new Map(files.map((file) => [file, readFileSync(file, 'utf8')]));

const faults = [
  ...findCircles(sources).map((circle) => `A circle of imports: ${circle.join(' → ')}`),
  ...findUnusedExports(sources).map(({ file, name }) => `Nobody imports ${name} of ${file}`),
  ...findUnusedMembers(sources).map(({ file, name }) => `Nobody uses ${name} of ${file}`),
];
for (const fault of faults) console.error(fault);
if (faults.length > 0) process.exitCode = 1;
