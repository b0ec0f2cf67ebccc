/*
 * Answers the HTTP calls for searching the dictionary, reading an entry, suggestions, a learner's
 * search history and the kana chart. Each handler is thin: the schema checks and fills in the
 * parameters, then the handler passes them to one of the services given to `dictionaryRoutes` and
 * returns what that gives. An entry's page joins three of them: the dictionary, the learner's
 * favorites and the material of a workbook. Searches leave a trace only through two routes,
 * `historyRecord` and, for words not found, `aiSuggest`.
 */
import { Type } from 'typebox';
import type {
  ContentRevision,
  EntryDetailRecord,
  HotSearchAnswer,
  QueryType,
  SuggestionAnswer,
} from '../../contract/dictionary';
import { kanaChart } from '../../contract/japanese/kanaChart';
import type { Routes } from '../http/routes';
import { pageQuery, sliceOf } from '../http/paging';
import { Refusal } from '../http/refusal';
import { sha256 } from '../sha256';
import { entryDetail } from './entryDetail';
import { MOST_HOT } from './searchHistory';

const IdOrZero = Type.Integer({ minimum: 0 });
const Language = Type.Enum(['jp', 'zh'] as const);
const lookup = { keyword: Type.String({ default: '' }), ...pageQuery };

/** The dictionary is open to everybody; what somebody looked up is theirs alone. */
const guests = { config: { guests: true } };

export const dictionaryRoutes: Routes = (api, { dictionary, bookMaterials, suggestions, searchHistory, favorites }) => {
  api.get('/dict/entries/suggest', { ...guests, schema: { querystring: Type.Object(lookup) } }, async ({ query }) =>
    dictionary.lookUp(['jp'], query.keyword, sliceOf(query)),
  );

  api.get(
    '/dict/entries',
    { ...guests, schema: { querystring: Type.Object({ ...lookup, query_type: Type.Optional(Language) }) } },
    async ({ query }) => dictionary.lookUp(languagesOf(query.query_type), query.keyword, sliceOf(query)),
  );

  api.get(
    '/dict/entries/id/:id',
    {
      ...guests,
      schema: {
        params: Type.Object({ id: IdOrZero }),
        querystring: Type.Object({ entry_pos_id: Type.Optional(IdOrZero), workbook_id: Type.Optional(Type.String()) }),
      },
    },
    async ({ params, query, learner }): Promise<EntryDetailRecord> => {
      const entry = dictionary.entry(params.id);
      if (!entry) throw new Refusal('entry_not_found');
      // Without `entry_pos_id` the detail is built with 0, so leaving it out and sending 0 come to
      // the same.
      return {
        ...entryDetail(entry, query.entry_pos_id ?? 0, favorites.foldersOf(learner.id, entry.id).length > 0),
        source_content: bookMaterials.of(Number(query.workbook_id), entry.id),
      };
    },
  );

  api.get(
    '/dict_entry/contentRevision',
    {
      ...guests,
      schema: {
        querystring: Type.Object({ entry_id: Type.Optional(IdOrZero), workbook_id: Type.Optional(Type.String()) }),
      },
    },
    async ({ query }): Promise<ContentRevision> => {
      // An `entry_id` of 0 passes the schema but counts as none here, so it gets the revision of
      // the whole dictionary, as a call without an id does.
      const revision = query.entry_id ? dictionary.revisionOf(query.entry_id) : dictionary.revision();
      if (revision === undefined) throw new Refusal('entry_not_found');
      const material = bookMaterials.of(Number(query.workbook_id), query.entry_id ?? 0);
      // The hash covers both, so the revision changes when either the entry or the workbook's
      // material does. Where there is no material, the dictionary's own revision goes out as it
      // is.
      return { content_revision: material ? sha256(revision + JSON.stringify(material)) : revision };
    },
  );

  api.get(
    '/dict/hotSearch',
    {
      ...guests,
      schema: { querystring: Type.Object({ limit: Type.Integer({ minimum: 1, maximum: MOST_HOT, default: 10 }) }) },
    },
    async ({ query }): Promise<HotSearchAnswer> => ({ list: searchHistory.hot(query.limit) }),
  );

  api.post(
    '/search/aiSuggest',
    {
      ...guests,
      schema: {
        body: Type.Object({
          q: Type.String(),
          query_type: Type.Optional(Type.String()),
          source: Type.Optional(Type.String()),
        }),
      },
    },
    async ({ body, learner }): Promise<SuggestionAnswer> => {
      const text = body.q.trim();
      const languages = languagesOf(body.query_type);
      // The cheap test comes first, so that kana, Latin letters, empty text and sentences cost no
      // lookup. One exact match in any of the languages asked for is enough: with `jp` alone, a
      // word known only in Chinese still counts as missed.
      const isMissed = CHINESE_WORD.test(text) && !languages.some((language) => dictionary.exactly(language, text));
      // `source` keeps calls from elsewhere than the search out of the record, and a guest has no
      // id to record under.
      if (learner.id && isMissed && body.source === 'search') searchHistory.recordMissed(learner.id, text);
      return { list: suggestions.for(text, languages) };
    },
  );

  // This route and the three posts below leave out `guests`, for each works on the history under
  // `learner.id`.
  api.get('/search/history', { schema: { querystring: Type.Object(pageQuery) } }, async ({ learner, query }) =>
    searchHistory.list(learner.id, sliceOf(query)),
  );

  api.post(
    '/search/historyRecord',
    { schema: { body: Type.Object({ entry_id: IdOrZero, query_type: Type.Optional(Language) }) } },
    async ({ learner, body }) => searchHistory.record(learner.id, body.entry_id, body.query_type ?? 'jp'),
  );

  api.post('/search/historyDelete', { schema: { body: Type.Object({ id: IdOrZero }) } }, async ({ learner, body }) =>
    searchHistory.remove(learner.id, body.id),
  );

  api.post('/search/historyClear', async ({ learner }) => searchHistory.clear(learner.id));

  api.get(
    '/workbook/kanaChart',
    {
      ...guests,
      schema: {
        querystring: Type.Object({ type: Type.Enum(['hiragana', 'katakana'] as const, { default: 'hiragana' }) }),
      },
    },
    async ({ query }) => kanaChart(query.type),
  );
};

/** Longer texts are sentences, which nobody wants to find among the words they looked up. */
const CHINESE_WORD = /^\p{Script=Han}{1,20}$/u;

/**
 * `aiSuggest` takes any string as its type, so an unknown one must lead somewhere: like a missing
 * one it means both languages, Japanese first.
 */
const languagesOf = (type?: string): QueryType[] => (type === 'jp' || type === 'zh' ? [type] : ['jp', 'zh']);
