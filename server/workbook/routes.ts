/*
 * Serves the shelves, the current book, its daily plan, its entries and the choices a learner
 * makes about them. The handlers translate query and body into plain arguments, always with the
 * learner's id, and leave the rules to the services in house. An optional book, chapter or stage
 * id that was not sent is passed on as 0.
 */
import { Type } from 'typebox';
import { type CollectionAnswer, type TodayPlanAnswer, workbookCategories } from '../../contract/vocabulary/workbook';
import { IdList, idsIn } from '../http/ids';
import { pageQuery, sliceOf } from '../http/paging';
import type { Routes } from '../http/routes';
import { Id } from '../http/ids';
import { ClientToken, IdOrNone } from '../learning/schemas';

/** A round of training may be so long. */
const MAX_ENTRIES_A_PAGE = 500;

/**
 * An empty filter, 'all' and no filter mean the same to the handler, which tests only for
 * 'unlearned' and 'today'. The page size is declared apart from pageQuery because this list has
 * its own maximum.
 */
const EntriesQuery = Type.Object({
  workbook_id: IdOrNone,
  entry_ids: Type.Optional(IdList),
  chapter_id: IdOrNone,
  stage_no: IdOrNone,
  filter: Type.Optional(Type.Enum(['', 'all', 'unlearned', 'today'] as const)),
  source: Type.Optional(Type.String({ maxLength: 40 })),
  order: Type.Optional(Type.String({ maxLength: 40 })),
  page: pageQuery.page,
  page_size: Type.Optional(Type.Integer({ minimum: 1, maximum: MAX_ENTRIES_A_PAGE })),
});

/**
 * There is no default here, so a collectionSet body without the flag is refused instead of being
 * read as taking the book out of the collection.
 */
const Flag = Type.Integer({ minimum: 0, maximum: 1 });

const ListQuery = Type.Object({
  keyword: Type.String({ maxLength: 200, default: '' }),
  primary_category: Type.Optional(Type.Enum(['', ...workbookCategories])),
  owned_only: Type.Optional(Flag),
  ...pageQuery,
});

const shelfPaths = {
  '/workbook/index': 'all',
  '/workbook/my': 'joined',
  '/workbook/collections': 'collected',
} as const;

const book = { workbook_id: Id };
const stage = { ...book, stage_no: Id };

export const workbookRoutes: Routes = (api, house) => {
  const { workbooks, bookViews, standings, memberships, stageChoices } = house;

  // One handler serves all three paths. owned_only narrows only the full list: '/workbook/index'
  // with 1 becomes the shelf 'own', while the joined and collected shelves ignore it.
  for (const [path, shelf] of Object.entries(shelfPaths)) {
    api.get(path, { schema: { querystring: ListQuery } }, async ({ learner, query }) =>
      bookViews.list(
        learner.id,
        {
          shelf: shelf === 'all' && query.owned_only ? 'own' : shelf,
          keyword: query.keyword,
          category: query.primary_category ?? '',
        },
        sliceOf(query),
      ),
    );
  }

  api.get(
    '/workbook/current',
    { schema: { querystring: Type.Object({ workbook_id: IdOrNone }) } },
    async ({ learner, query }) => bookViews.dashboard(learner.id, query.workbook_id || 0),
  );

  api.get(
    '/workbook/todayPlan',
    { schema: { querystring: Type.Object({ workbook_id: IdOrNone }) } },
    async ({ learner, query }): Promise<TodayPlanAnswer> => {
      // Takes both parts from the same dashboard that '/workbook/current' answers with, so the two
      // routes show the same plan.
      const { workbook, today_plan: today } = bookViews.dashboard(learner.id, query.workbook_id || 0);
      return { workbook, today };
    },
  );

  // The join runs first, and its book is then turned into the record as this learner sees it.
  api.post('/workbook/join', { schema: { body: Type.Object(book) } }, async ({ learner, body }) => ({
    workbook: bookViews.record(learner.id, workbooks.join(learner.id, body.workbook_id)),
  }));

  api.post('/workbook/myQuit', { schema: { body: Type.Object(book) } }, async ({ learner, body }) =>
    memberships.quit(learner.id, body.workbook_id),
  );

  // The token stands for one attempt: after a restart has succeeded, sending the same token again
  // brings back the same receipt and no second restart.
  api.post(
    '/workbook/restartCompleted',
    { schema: { body: Type.Object({ ...book, client_token: ClientToken }) } },
    async ({ learner, body }) => memberships.restart(learner.id, body.workbook_id, body.client_token),
  );

  api.post(
    '/workbook/collectionSet',
    { schema: { body: Type.Object({ ...book, collected: Flag }) } },
    async ({ learner, body }): Promise<CollectionAnswer> => ({
      collection: memberships.setCollected(learner.id, body.workbook_id, body.collected === 1),
    }),
  );

  api.get(
    '/workbook/challengeSelectPreview',
    { schema: { querystring: Type.Object(stage) } },
    async ({ learner, query }) => stageChoices.preview(learner.id, query.workbook_id, query.stage_no),
  );

  // The body names the words to keep, not those to drop. An empty list is valid and deselects the
  // whole stage.
  api.post(
    '/workbook/challengeSelectSubmit',
    { schema: { body: Type.Object({ ...stage, selected_entry_ids: Type.Array(Id, { maxItems: 1000 }) }) } },
    async ({ learner, body }) =>
      stageChoices.keep(learner.id, body.workbook_id, body.stage_no, body.selected_entry_ids),
  );

  // shuffled is left out when no order was sent, so that entries can tell "not asked" from a
  // choice: 'shuffle' gives true, and other text gives false.
  api.get('/workbook/entries', { schema: { querystring: EntriesQuery } }, async ({ learner, query }) =>
    bookViews.entries(
      learner.id,
      workbooks.namedOrCurrent(learner.id, query.workbook_id || 0),
      {
        entryIds: idsIn(query.entry_ids ?? ''),
        chapterId: query.chapter_id || 0,
        stageNo: query.stage_no || 0,
        onlyUnlearned: query.filter === 'unlearned',
        onlyToday: query.filter === 'today',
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
      // The list replaces the one saved before, so an empty list puts every word back. A single id
      // from outside the book refuses the whole request before anything is changed.
      standings.exclude(learner.id, workbooks.visible(learner.id, body.workbook_id), body.excluded_entry_ids);
      return { excluded_entry_ids: body.excluded_entry_ids };
    },
  );
};
