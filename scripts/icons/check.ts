import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { iconPicture } from '../../app/components/icons/iconPictures';

const ICON_TAG = /<(?:WIcon|w-icon)\b((?:"[^"]*"|'[^']*'|[^"'>])*)>/g;
const ICON_NAME = /(?<=\s)(:?)name="([^"]*)"/;
/** A path that is only completed while the app runs ends at its "$" and is not matched. */
const STATIC_PATH = /(["'`(])(\/static\/[\w./-]+\.\w+)(?:\?[^"'`)]*)?["'`)]/g;
/** Texts that are compared in an expression are no names. */
const COMPARED = /[=!]==?\s*'[^']*'|'[^']*'\s*[=!]==?/g;

/** The files below `public/` that a source file names: by path, or as an icon whose name it spells out. */
export function namedPictures(source: string): string[] {
  const icons = [...source.matchAll(ICON_TAG)].flatMap(([, attributes = '']) => {
    const [, bound, value = ''] = ICON_NAME.exec(attributes) ?? [];
    if (!bound) return value ? [value] : [];
    return [...value.replace(COMPARED, '').matchAll(/'([a-z][a-z0-9-]*)'/g)].map(([, name = '']) => name);
  });
  const paths = [...source.matchAll(STATIC_PATH)].map(([, , path = '']) => path);
  return [...icons.map((name) => iconPicture(name, '')), ...paths];
}

/** One line for each picture that a source below `folder` names and `publicFolder` lacks. */
export function missingPictures(folder: string, publicFolder: string): string[] {
  return readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.(vue|ts)$/.test(file) && !file.endsWith('.test.ts'))
    .flatMap((file) =>
      namedPictures(readFileSync(join(folder, file), 'utf8'))
        .filter((picture) => !existsSync(join(publicFolder, picture)))
        .map((picture) => `${join(folder, file)} names ${picture}, which does not exist`),
    );
}
