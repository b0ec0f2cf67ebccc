/*
 * Tries the favourites through the paths a phone calls, with learners of a test server and a clock
 * the test moves by hand. The small helpers unwrap the answers, so that the tests can compare
 * plain folders, ids and words.
 */
import { expect, it } from 'vitest';
import type { FavoriteFolder, FavoriteToggleAnswer, FavoriteWord } from '../../contract/favorite';
import { testWord } from '../dictionary/testWord';
import { testServer, type TestLearner } from '../testing';

/**
 * A word can be starred only if the dictionary has it, so these two are put in before any request.
 * Every other entry id is unknown.
 */
async function server() {
  const opened = await testServer();
  opened.house.dictionary.replace([
    testWord({ id: 1, headword: '山', kana: 'やま', gloss: '山' }),
    testWord({ id: 2, headword: '川', kana: 'かわ', gloss: '河' }),
  ]);
  return opened;
}

const folders = async (phone: TestLearner) =>
  (await phone.get<{ list: FavoriteFolder[] }>('/favorite/folders', { tab: 'all' })).data.list;
const foldersOf = async (phone: TestLearner, entry: number) =>
  (await phone.get<{ folder_ids: number[] }>('/favorite/wordFolders', { entry_id: entry })).data.folder_ids;
const star = async (phone: TestLearner, entry: number, path = '/favorite/toggle') =>
  (await phone.post<FavoriteToggleAnswer>(path, { entry_id: entry })).data;

it('puts a starred word into the folder that was used last, and takes it out of all', async () => {
  const { learner, clock } = await server();
  const phone = learner();
  expect(await star(phone, 1)).toMatchObject({ is_favorited: true, folder: { name: '我的收藏' } });
  // Last use is kept in whole seconds, so time has to pass for the order of folders to rest on it
  // and not on their ids.
  clock.pass({ minutes: 1 });
  const { data: trip } = await phone.post<FavoriteFolder>('/favorite/createFolder', {
    name: ' 旅行 ',
    color: '#3b82f6',
  });
  clock.pass({ minutes: 1 });
  // Creating a folder counts as using it. The new one is a minute younger than the first, so the
  // star picks it although it has never held a word. Its name comes back without the blanks it was
  // sent with.
  expect(await star(phone, 2)).toMatchObject({ folder: { id: trip.id, name: '旅行' } });
  expect(await folders(phone)).toMatchObject([
    { name: '旅行', type: 'custom', word_count: 1 },
    { name: '我的收藏', type: 'builtin', word_count: 1 },
  ]);

  const [first] = await foldersOf(phone, 1);
  await phone.post('/favorite/setFolders', { entry_id: 1, folder_ids: `${trip.id},${first}` });
  // The ids were sent with the newer folder first and come back in ascending order.
  expect(await foldersOf(phone, 1)).toEqual([first, trip.id]);
  // The total counts words, not memberships or the page: word 1 lies in two folders and the page
  // holds one word, yet the total is 2.
  expect(await phone.get('/dict_entry/myFavorites', { page_size: 1 })).toMatchObject({ data: { total: 2 } });
  // Both paths work on one store.
  expect(await star(phone, 1, '/dict_entry/toggleFavorite')).toEqual({ is_favorited: false, folder: null });
  expect(await foldersOf(phone, 1)).toEqual([]);
});

it('lists and empties a folder for its owner alone', async () => {
  const { learner } = await server();
  const [phone, other] = [learner(), learner()];
  await star(phone, 1);
  await star(phone, 2);
  const [folder] = await folders(phone);
  // A refused request has no list, so it yields undefined here instead of throwing, which the
  // stranger's look below relies on.
  const words = async (from: TestLearner) =>
    (await from.get<{ list: FavoriteWord[] }>('/favorite/folderEntries', { folder_id: folder!.id })).data?.list;
  expect(await words(phone)).toMatchObject([{ headword: '川', gloss: '河' }, { headword: '山' }]);

  expect(await words(other)).toBeUndefined();
  // Both learners send this same body. It fails for the stranger and empties the folder for the
  // owner, so ownership alone makes the difference.
  const foreign = { folder_id: folder!.id, entry_ids: '1,2' };
  expect(await other.post('/favorite/removeFromFolder', foreign)).toMatchObject({ code: 0 });
  expect(await other.post('/favorite/setFolders', { entry_id: 1, folder_ids: `${folder!.id}` })).toMatchObject({
    code: 0,
  });
  // The folder is the learner's own this time; it is the unknown word that gets refused.
  expect(await phone.post('/favorite/setFolders', { entry_id: 99, folder_ids: `${folder!.id}` })).toMatchObject({
    msg: 'entry_not_found',
  });
  // None of the refused requests has changed the folder.
  expect(await words(phone)).toHaveLength(2);
  await phone.post('/favorite/removeFromFolder', foreign);
  expect(await words(phone)).toEqual([]);
});

it('has room for two hundred folders of a learner', async () => {
  const { learner } = await server();
  const [phone, other] = [learner(), learner()];
  const create = async (from: TestLearner, name: string) => (await from.post('/favorite/createFolder', { name })).msg;
  // The names have to differ: an empty folder of the same name and colour would be handed back
  // instead of a new one, and the limit would never be reached.
  for (let count = 0; count < 200; count++) expect(await create(phone, `旅行 ${count}`)).toBe('');
  expect([await create(phone, '旅行'), await create(other, '旅行')]).toEqual(['最多新建 200 个收藏夹', '']);
});
