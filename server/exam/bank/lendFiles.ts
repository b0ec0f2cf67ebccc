import { copyFileSync, existsSync, linkSync, mkdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { CompiledPaper } from '../../../contract/exam/paper';
import { recordingPath } from '../wire/audio';
import { figurePath, illustrationPath } from '../wire/pictures';

interface PaperFolders {
  compiled: string;
  recordings: string;
  uploads: string;
}

/** Recordings are large and never written in place: where the disk allows it, they are not stored twice. */
function linkOrCopy(file: string, place: string): void {
  try {
    linkSync(file, place);
  } catch {
    copyFileSync(file, place);
  }
}

/** Puts a paper's pictures and recordings where they are served. Those of earlier revisions stay there, for the sessions that had them. */
export function lendPaperFiles(paper: CompiledPaper, { compiled, recordings, uploads }: PaperFolders): void {
  const lend = (file: string, path: string, put: (file: string, place: string) => void = copyFileSync): void => {
    const place = join(uploads, path.slice('/uploads/'.length));
    if (existsSync(place)) return;
    mkdirSync(dirname(place), { recursive: true });
    put(file, place);
  };
  for (const { recording, items } of paper.sections.flatMap(({ sets }) => sets)) {
    if (recording) lend(join(recordings, recording.file), recordingPath(recording), linkOrCopy);
    for (const { pictures, figures } of items) {
      // The analysis page has no place for figures: there they are pictures like any other.
      for (const picture of [...figures, ...pictures])
        lend(join(compiled, picture.file), illustrationPath(paper.id, picture));
      for (const figure of figures) lend(join(compiled, figure.file), figurePath(figure));
    }
  }
}
