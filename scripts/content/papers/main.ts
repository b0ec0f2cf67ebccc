import { buildPapers } from './build';

/** `npm run papers`: the part of `npm run content` that is about exam papers, alone. */
const args = process.argv.slice(2);
const only = args.filter((arg) => !arg.startsWith('--'));
if (!(await buildPapers({ checkOnly: args.includes('--check'), only }))) process.exitCode = 1;
