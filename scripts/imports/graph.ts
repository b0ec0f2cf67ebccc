import { dirname, join } from 'node:path/posix';

/** The text of each file, by its path. Prettier has laid them out, so patterns are enough to read them. */
export type Sources = ReadonlyMap<string, string>;

interface Import {
  target: string;
  /** `import * as` and `import()` may use any of them. */
  names: string[] | 'all';
  /** `import()` runs later, and so closes no circle. */
  isLate: boolean;
}

const IMPORT = /^(?:import|export)\b([^;'`]*)'(\.[^']*)';|\bimport\('(\.[^']*)'\)/gm;
const EXPORT = /^export (?:async |abstract )?(?:function\*?|const|let|class|interface|type) (\w+)/gm;

function importsOf(file: string, sources: Sources): Import[] {
  return [...sources.get(file)!.matchAll(IMPORT)].flatMap(([, clause, early, late]) => {
    const path = join(dirname(file), early ?? late!);
    const target = [`${path}.ts`, path].find((candidate) => sources.has(candidate));
    if (!target) return [];
    const names = clause === undefined || clause.includes('*') ? 'all' : (clause.match(/\w+/g) ?? []);
    return { target, names, isLate: clause === undefined };
  });
}

export function findCircles(sources: Sources): string[][] {
  const circles: string[][] = [];
  const done = new Set<string>();
  const visit = (file: string, way: string[]): void => {
    if (way.includes(file)) {
      circles.push([...way.slice(way.indexOf(file)), file]);
    } else if (!done.has(file)) {
      const early = importsOf(file, sources).filter(({ isLate }) => !isLate);
      for (const target of new Set(early.map(({ target }) => target))) visit(target, [...way, file]);
      done.add(file);
    }
  };
  for (const file of sources.keys()) visit(file, []);
  return circles;
}

/** A mixin exports what it asks of its page, whether or not a page spells it out. */
const isAskedOfPage = (file: string, name: string): boolean => /Mixins?\.ts$/.test(file) && name.endsWith('Host');

export function findUnusedExports(sources: Sources): { file: string; name: string }[] {
  const imported = new Set(
    [...sources.keys()]
      .flatMap((file) => importsOf(file, sources))
      .flatMap(({ target, names }) => (names === 'all' ? target : names.map((name) => `${target} ${name}`))),
  );
  return [...sources]
    .flatMap(([file, text]) => [...text.matchAll(EXPORT)].map(([, name]) => ({ file, name: name! })))
    .filter(({ file, name }) => !imported.has(file) && !imported.has(`${file} ${name}`) && !isAskedOfPage(file, name));
}

const OPTIONS = /^( *)(?:computed|methods): \{\n([^]*?)\n\1\},?$/gm;

/**
 * Members of pages and mixins that nothing names but they themselves. Most are hooks with a wrong name: the mixin goes on with its default, and
 * no type is hurt.
 */
export function findUnusedMembers(sources: Sources): { file: string; name: string }[] {
  const uses = new Map<string, number>();
  for (const text of sources.values()) {
    for (const [word] of text.matchAll(/\w+/g)) uses.set(word, (uses.get(word) ?? 0) + 1);
  }
  return [...sources].flatMap(([file, text]) =>
    [...text.matchAll(OPTIONS)].flatMap(([, indent, members]) =>
      [...members!.matchAll(new RegExp(`^${indent}  (?:async )?(\\w+)(?=[(:,])`, 'gm'))]
        .map(([, name]) => ({ file, name: name! }))
        .filter(({ name }) => uses.get(name) === 1),
    ),
  );
}
