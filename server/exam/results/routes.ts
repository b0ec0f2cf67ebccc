/*
 * Maps the GET routes for papers, scores, history, statistics and starred questions to the
 * services of `exams`. Handlers hold no logic of their own: they turn loose query values into
 * numbers, choices or families, add the learner's id and pass everything on. They are registered
 * in a scope whose `preHandler` first settles the learner's sessions, so a session that has run
 * out is already ended when a handler reads it.
 */
import { Type } from 'typebox';
import { examTypes } from '../../../contract/exam/examTypes';
import type { ExamTypeRow } from '../../../contract/exam/results';
import { pageQuery, sliceOf } from '../../http/paging';
import type { Routes } from '../../http/routes';
import { chosenIn, familyIn, Loose, numberIn } from '../looseValues';
import { type StatsRange, statsRanges } from './practiceFigures';

const paperFilters = {
  exam_type_id: Loose,
  source_type: Loose,
  keyword: Loose,
  year: Loose,
  month: Loose,
  difficulty: Loose,
  status_filter: Loose,
};
/**
 * The empty string is both accepted and the default, so a missing range and an empty one reach the
 * handler alike and become `all` there.
 */
const Range = Type.Unsafe<StatsRange | ''>({ type: 'string', enum: ['', ...Object.keys(statsRanges)], default: '' });

export const resultRoutes: Routes = (api, { exams: { store, papers, scores, history, figures, favoriteList } }) => {
  // Answers from the constant list of the contract, without touching the database or the learner.
  api.get('/practice/examTypeTree', async (): Promise<{ list: ExamTypeRow[] }> => ({
    list: examTypes.map(({ id, name, family, level }) => ({ exam_type_id: id, name, category: family, level })),
  }));

  api.get(
    '/practice/paperList',
    { schema: { querystring: Type.Object({ ...paperFilters, ...pageQuery }) } },
    async ({ learner, query }) =>
      papers.list(
        learner.id,
        {
          examTypeId: numberIn(query.exam_type_id),
          sourceType: chosenIn(query.source_type),
          keyword: query.keyword.trim(),
          year: numberIn(query.year),
          month: numberIn(query.month),
          difficulty: numberIn(query.difficulty),
          completion: chosenIn(query.status_filter),
        },
        sliceOf(query),
      ),
  );

  api.get(
    '/practice/paperDetail',
    { schema: { querystring: Type.Object({ paper_id: Loose }) } },
    async ({ learner, query }) => papers.detail(learner.id, numberIn(query.paper_id)),
  );

  // Anything but `asc`, including no order at all, gives the newest attempt first.
  api.get(
    '/practice/paperRecords',
    { schema: { querystring: Type.Object({ paper_id: Loose, order: Loose }) } },
    async ({ learner, query }) => papers.records(learner.id, numberIn(query.paper_id), query.order === 'asc'),
  );

  // `store.own` looks the session up by learner and id, so another learner's session is refused
  // before any score is built. Query values arrive as text, hence the comparison with '1'.
  api.get(
    '/practice/scoreDetail',
    { schema: { querystring: Type.Object({ session_id: Loose, with_all: Loose }) } },
    async ({ learner, query }) =>
      scores.detail(store.own(learner.id, numberIn(query.session_id)), query.with_all === '1'),
  );

  api.get(
    '/practice/sessionState',
    { schema: { querystring: Type.Object({ session_id: Loose }) } },
    async ({ learner, query }) => history.state(store.own(learner.id, numberIn(query.session_id))),
  );

  api.get(
    '/practice/history',
    { schema: { querystring: Type.Object({ mode: Loose, order: Loose, year: Loose, month: Loose, ...pageQuery }) } },
    async ({ learner, query }) => {
      const { mode, order, year, month } = query;
      // An empty mode stands for all, and the order is descending unless `asc` is asked for.
      const filter = { mode: mode || 'all', ascending: order === 'asc', year: numberIn(year), month: numberIn(month) };
      return history.list(learner.id, filter, sliceOf(query));
    },
  );

  api.get(
    '/practice/stats',
    { schema: { querystring: Type.Object({ range: Range, category: Loose }) } },
    async ({ learner, query }) => figures.stats(learner.id, query.range || 'all', familyIn(query.category)),
  );

  api.get(
    '/practice/favoriteList',
    { schema: { querystring: Type.Object({ keyword: Loose, category: Loose, source_type: Loose, ...pageQuery }) } },
    async ({ learner, query }) => {
      // The keyword goes on as typed, whereas the paper list trims its own.
      const filter = {
        keyword: query.keyword,
        family: familyIn(query.category),
        sourceType: chosenIn(query.source_type),
      };
      return favoriteList.list(learner.id, filter, sliceOf(query));
    },
  );
};
