import { Type } from 'typebox';
import { inTransaction } from '../database/database';
import { IdList, idsIn } from '../http/idList';
import { pageQuery, sliceOf } from '../http/paging';
import type { Routes } from '../http/routes';
import { requireInBook } from './standings';

const Id = Type.Integer({ minimum: 1 });

/** Pages send an empty text or 0 for an id that they don't have. */
const IdOrNone = Type.Optional(Type.Union([Type.Integer({ minimum: 0 }), Type.Literal('')]));

/** A round of training may be so long. */
const MAX_ENTRIES_A_PAGE = 500;

const EntriesQuery = Type.Object({
  workbook_id: IdOrNone,
  entry_ids: Type.Optional(IdList),
  chapter_id: IdOrNone,
  stage_no: IdOrNone,
  filter: Type.Optional(Type.Enum(['', 'all', 'unlearned'] as const)),
  source: Type.Optional(Type.String({ maxLength: 40 })),
  order: Type.Optional(Type.String({ maxLength: 40 })),
  page: pageQuery.page,
  page_size: Type.Optional(Type.Integer({ minimum: 1, maximum: MAX_ENTRIES_A_PAGE })),
});

const StudiedWord = Type.Object({
  entry_id: Id,
  familiarity: Type.Integer({ minimum: 0, maximum: 5 }),
  mark_type: Type.Literal('simple'),
});

export const workbookRoutes: Routes = (api, { db, workbooks, bookViews, standings, learnedWords }) => {
  api.get(
    '/workbook/current',
    { schema: { querystring: Type.Object({ workbook_id: IdOrNone }) } },
    async ({ learner, query }) => bookViews.dashboard(learner.id, query.workbook_id || 0),
  );

  api.post('/workbook/join', { schema: { body: Type.Object({ workbook_id: Id }) } }, async ({ learner, body }) => ({
    workbook: bookViews.record(learner.id, workbooks.join(learner.id, body.workbook_id)),
  }));

  api.get('/workbook/entries', { schema: { querystring: EntriesQuery } }, async ({ learner, query }) =>
    bookViews.entries(
      learner.id,
      workbooks.namedOrCurrent(learner.id, query.workbook_id || 0),
      {
        entryIds: idsIn(query.entry_ids ?? ''),
        chapterId: query.chapter_id || 0,
        stageNo: query.stage_no || 0,
        onlyUnlearned: query.filter === 'unlearned',
        forRound: Boolean(query.source),
        ...(query.order && { shuffled: query.order === 'shuffle' }),
      },
      sliceOf(query),
    ),
  );

  api.post(
    '/workbook/todaySelectionSave',
    { schema: { body: Type.Object({ workbook_id: Id, excluded_entry_ids: Type.Array(Id, { maxItems: 1000 }) }) } },
    async ({ learner, body }) => {
      standings.exclude(learner.id, workbooks.visible(learner.id, body.workbook_id), body.excluded_entry_ids);
      return { excluded_entry_ids: body.excluded_entry_ids };
    },
  );

  // A team round has no exercise: a word whose card was read counts as learned.
  api.post(
    '/workbook/batchSaveEntryState',
    {
      schema: {
        body: Type.Object({ workbook_id: IdOrNone, items: Type.Array(StudiedWord, { minItems: 1, maxItems: 200 }) }),
      },
    },
    async ({ learner, body: { workbook_id: bookId, items } }) =>
      inTransaction(db, () => {
        const book = workbooks.namedOrCurrent(learner.id, bookId || 0);
        const entryIds = items.map((item) => item.entry_id);
        requireInBook(workbooks.words(book.id), entryIds);
        for (const { entry_id: entryId, ...state } of items)
          learnedWords.learn(learner.id, book, { entryId, state, flawless: true });
        return { saved_count: items.length, failed_count: 0 };
      }),
  );
};
