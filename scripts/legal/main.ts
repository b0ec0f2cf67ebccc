import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { legalFiles } from './documents';

/** `npm run legal`: writes the legal documents that ship with the app, from the texts in this folder. */
const folder = join(import.meta.dirname, '../../public/static/legal');

for (const [name, content] of Object.entries(legalFiles())) writeFileSync(join(folder, name), content);
