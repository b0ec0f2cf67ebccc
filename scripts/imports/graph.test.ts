/*
 * Runs the three finders of `graph.ts` over small trees of files held in memory, so nothing is
 * read from the disk. Each tree sets what must be reported beside near misses that must not be.
 * The expected lists are compared whole, and so a finding too many fails a test just as a missing
 * one does.
 */
import { expect, it } from 'vitest';
import { findCircles, findUnusedExports, findUnusedMembers } from './graph';

const tree = (files: Record<string, string>) => new Map(Object.entries(files));

it('finds a circle that only types close, and none through a late import', () => {
  const sources = tree({
    'app/a.ts': "import { b } from './deep/b';\nconst later = () => import('./c');",
    'app/deep/b.ts': "import type { A } from '../a';",
    'app/c.ts': "import { a } from './a';",
  });
  // The circle ends with the file it began with. It is listed once although the walk also starts
  // from the other two files, which are done by then.
  expect(findCircles(sources)).toEqual([['app/a.ts', 'app/deep/b.ts', 'app/a.ts']]);
});

it('names the exports that nobody takes from their own file', () => {
  // `rows as all` counts as a use of `rows`, and `* as texts` as one of every export of
  // `texts.ts`. The `rows` of `otherRows.ts` stays unused, since a use belongs to a path and a
  // name together.
  const sources = tree({
    'page.vue': "import {\n  type Row,\n  rows as all,\n} from './rows';\nimport * as texts from './texts';",
    'rows.ts': 'export interface Row {}\nexport const rows = [];\nexport async function sortRows() {}',
    'otherRows.ts': 'export const rows = [];',
    'texts.ts': "export const title = '';",
  });
  expect(findUnusedExports(sources)).toEqual([
    { file: 'rows.ts', name: 'sortRows' },
    { file: 'otherRows.ts', name: 'rows' },
  ]);
});

it('names the hook of a page that the mixin calls by another name', () => {
  // `mayLeave`, `leave` and `texts` each stand twice in the two files taken together; `mayLeaf`
  // stands once, at its own definition.
  const sources = tree({
    'waitingMixin.ts':
      'defineComponent({\n  methods: {\n    mayLeave: () => true,\n    leave() {\n      if (this.mayLeave()) back();\n    },\n  },\n});',
    'page.vue':
      'export default {\n  computed: {\n    texts,\n  },\n  methods: {\n    async mayLeaf() {},\n  },\n};\n<p @click="leave">{{ texts }}</p>',
  });
  expect(findUnusedMembers(sources)).toEqual([{ file: 'page.vue', name: 'mayLeaf' }]);
});
