import { Type } from 'typebox';
import { pageQuery } from '../http/paging';

/** Asks for what learners have added to an entry; everybody may read it. */
export const contributions = {
  config: { guests: true },
  schema: {
    querystring: Type.Object({
      entry_id: Type.Integer({ minimum: 1 }),
      sort: Type.Enum(['latest', 'hot'] as const, { default: 'latest' }),
      ...pageQuery,
    }),
  },
};
