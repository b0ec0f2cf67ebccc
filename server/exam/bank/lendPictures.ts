import { copyFileSync, existsSync, mkdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { CompiledPaper } from '../../../contract/exam/paper';
import { figurePath, illustrationPath } from '../wire/pictures';

/** Copies a paper's pictures to where they are served. Those of earlier revisions stay there, for the sessions that had them. */
export function lendPaperPictures(paper: CompiledPaper, compiledFolder: string, uploadsFolder: string): void {
  const lend = (file: string, path: string): void => {
    const place = join(uploadsFolder, path.slice('/uploads/'.length));
    if (existsSync(place)) return;
    mkdirSync(dirname(place), { recursive: true });
    copyFileSync(join(compiledFolder, file), place);
  };
  for (const { pictures, figures } of paper.sections.flatMap(({ sets }) => sets.flatMap(({ items }) => items))) {
    // The analysis page has no place for figures: there they are pictures like any other.
    for (const picture of [...figures, ...pictures]) lend(picture.file, illustrationPath(paper.id, picture));
    for (const figure of figures) lend(figure.file, figurePath(figure));
  }
}
