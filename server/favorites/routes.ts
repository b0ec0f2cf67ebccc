/*
 * Connects the requests of the phone to the favourites store. Each route lets a schema check the
 * shape of its input, takes the learner from the request and passes that id on first, so a phone
 * cannot name another learner. Foreign folders and unknown words are refused in the store, not
 * here.
 */
import { Type } from 'typebox';
import type { WordFolders } from '../../contract/favorite';
import type { Routes } from '../http/routes';
import { Id, IdList, idsIn } from '../http/ids';
import { pageQuery, sliceOf } from '../http/paging';

const Entry = Type.Object({ entry_id: Id });

export const favoriteRoutes: Routes = (api, { favorites }) => {
  // Two addresses share one handler, so the star acts alike from either.
  for (const path of ['/favorite/toggle', '/dict_entry/toggleFavorite']) {
    api.post(path, { schema: { body: Entry } }, async ({ learner, body }) =>
      favorites.toggle(learner.id, body.entry_id),
    );
  }

  api.get('/dict_entry/myFavorites', { schema: { querystring: Type.Object(pageQuery) } }, async ({ learner, query }) =>
    favorites.all(learner.id, sliceOf(query)),
  );

  api.get(
    '/favorite/wordFolders',
    { schema: { querystring: Entry } },
    async ({ learner, query }): Promise<WordFolders> => ({
      folder_ids: favorites.foldersOf(learner.id, query.entry_id),
    }),
  );

  // The list replaces what was there: a folder left out of it loses the word, so the phone has to
  // send every folder that should keep it.
  api.post(
    '/favorite/setFolders',
    { schema: { body: Type.Object({ entry_id: Id, folder_ids: IdList }) } },
    async ({ learner, body }) => favorites.setFolders(learner.id, body.entry_id, idsIn(body.folder_ids)),
  );

  // Only 'custom' narrows the list. With 'all' or no tab, the built-in and speed folders come
  // along.
  api.get(
    '/favorite/folders',
    { schema: { querystring: Type.Object({ tab: Type.Optional(Type.Enum(['all', 'custom'] as const)) }) } },
    async ({ learner, query }) => ({
      list: favorites.folders(learner.id, query.tab === 'custom' ? 'custom' : undefined),
    }),
  );

  // The pattern asks for one character that is not white space, so trimming cannot leave an empty
  // name. The twenty characters are counted before trimming. The type is fixed here, because a
  // folder of another type would escape the limit on folders.
  api.post(
    '/favorite/createFolder',
    {
      config: { invalidText: '收藏夹名称最多20个字' },
      schema: {
        body: Type.Object({
          name: Type.String({ pattern: '\\S', maxLength: 20 }),
          color: Type.String({ pattern: '^#[0-9a-fA-F]{6}$', default: '#16a34a' }),
        }),
      },
    },
    async ({ learner, body }) =>
      favorites.create(learner.id, { name: body.name.trim(), color: body.color, type: 'custom' }),
  );

  api.get(
    '/favorite/folderEntries',
    { schema: { querystring: Type.Object({ folder_id: Id }) } },
    async ({ learner, query }) => ({ list: favorites.words(learner.id, query.folder_id) }),
  );

  api.post(
    '/favorite/removeFromFolder',
    { schema: { body: Type.Object({ folder_id: Id, entry_ids: IdList }) } },
    async ({ learner, body }) => favorites.removeFrom(learner.id, body.folder_id, idsIn(body.entry_ids)),
  );
};
