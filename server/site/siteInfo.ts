import type { SiteInfo } from '../../contract/site';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { projectFolder } from '../settings';

/** How the operator is reached, as `content/site.json` says at this moment: an edit needs no restart. */
export const readSiteInfo = async (): Promise<SiteInfo> =>
  JSON.parse(await readFile(join(projectFolder, 'content/site.json'), 'utf8')) as SiteInfo;
