/*
 * Lays the uploads and the SQL dump of an old install into a data folder, starts the server on
 * them and asks for what one learner had there, from her account and favourites to a recording.
 * These reads come before she joins a workbook and learns, so that they show what was carried over
 * and not what the new work adds. The end checks that new work succeeds on the old data.
 */
import { cpSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { expect, it } from 'vitest';
import type { CommentPage } from '../../contract/comment';
import { Content } from '../content';
import { furnish } from '../furnish';
import { catalogueBook, classicTask, granted, passWords } from '../learning/testing';
import { readPeople } from '../people/sampleLearners';
import { testServer } from '../testing';

const FIXTURE = join(import.meta.dirname, 'earlyInstall');

/** What 小林 had on her phone and in her head when that server stopped. */
const TOKEN = 'zW3sItCCDnoMKUa7UTQ5chKr2VoUNq5knWxO-NYm_jI';
const LOGIN = { account: '13800000001', password: 'neko2026' };
/**
 * Serves as the address asked of the server and as the path below the fixture folder, so the bytes
 * sent can be compared with the file.
 */
const TAKE = '/uploads/20261226/1421f54fcb2efba1d1de912378a70fd3.mp3';

const NEXT_MORNING_MS = Date.parse('2026-12-27T01:00:00Z');

function layEarlyInstall(dataFolder: string): void {
  cpSync(join(FIXTURE, 'uploads'), join(dataFolder, 'uploads'), { recursive: true });
  // With the plain driver, as `openDatabase` would run the migrations before the tables of the
  // dump are there.
  new Database(join(dataFolder, 'varnelo.db')).exec(readFileSync(join(FIXTURE, 'varnelo.sql'), 'utf8')).close();
}

it('starts on the data of an install from before the learning engine, and keeps what its learners had', async () => {
  const { app, house, guest, caller } = await testServer({
    data: layEarlyInstall,
    samples: true,
    now: () => NEXT_MORNING_MS,
  });
  furnish(house, new Content(house));
  // No login comes before these calls: they are answered only if the old session still holds. The
  // password is tried separately, by the guest.
  const learner = { id: 18, ...caller(TOKEN) };
  const read = async (path: string, query = {}) => granted(await learner.get(path, query));
  // Looks the word up in the present dictionary. Old comments found under that id show that it has
  // not passed to another word.
  const idOf = (headword: string, kana: string): number => house.dictionary.named(headword, kana)!.id;

  const account = { userinfo: { id: learner.id, nickname: '小林', bio: '每天十个词' } };
  expect(await read('/user/index')).toMatchObject(account);
  expect(granted(await guest.post('/user/login', LOGIN))).toMatchObject(account);
  expect(await read('/study_setting/get')).toMatchObject({ setting: { daily_goal: 30 } });

  // The dictionary has grown fivefold: an id must still be the word that it was.
  expect(await read('/favorite/folders')).toMatchObject({ list: [{ name: '易混的词' }, { name: '我的收藏' }] });
  expect(await read('/favorite/folderEntries', { folder_id: 1 })).toMatchObject({
    list: [{ headword: '花子' }, { headword: '猫' }],
  });
  expect(await read('/favorite/folderEntries', { folder_id: 2 })).toMatchObject({
    list: [{ headword: '開く', kana: 'あく' }],
  });
  expect(await read('/search/history')).toMatchObject({ list: [{ entry_headword: '開く', entry_kana: 'あく' }] });

  const { list: comments } = granted(
    await learner.get<CommentPage>('/comment/list', { entry_id: idOf('開く', 'あく') }),
  );
  expect(comments).toMatchObject([{ nickname: '小林', content: '和ひらく怎么区分？', like_count: 1, can_delete: 1 }]);
  expect(await read('/comment/replies', { comment_id: comments[0]!.id })).toMatchObject({
    list: [{ content: '门自己开了就用あく。' }],
  });
  expect(await read('/pronunciation/list', { entry_id: idOf('猫', 'ねこ') })).toMatchObject({
    list: [{ nickname: '小林', audio_url: TAKE }],
  });
  expect((await app.inject(TAKE)).rawPayload).toEqual(readFileSync(join(FIXTURE, TAKE)));
  expect(JSON.stringify(await read('/article/detail', { id: 27 }))).toContain('失物招领处');
  expect(await read('/article/comments', { id: 27 })).toMatchObject({ list: [{ content: '读完了，很有用。' }] });

  // Sample learners did not say then that they are samples.
  const samples = house.db.prepare('SELECT nickname FROM user JOIN sample_learner ON user_id = id ORDER BY person_id');
  // The order counts as well: a sample learner tied to the wrong person fails here, not just one
  // left out.
  expect(samples.pluck().all()).toEqual(readPeople().map(({ nickname }) => nickname));

  const bookId = catalogueBook(house, 'n5');
  granted(await learner.post('/workbook/join', { workbook_id: bookId }));
  const task = await classicTask(learner, bookId);
  // The same 30 as the `daily_goal` that came with the old data.
  expect(task.task_count).toBe(30);
  await passWords(house, learner, task, task.entry_ids.slice(0, 2));
  expect(await read('/leaderboard/board')).toMatchObject({ my_value: 2 });
  // `foreign_keys = ON` checks rows as they are written, not those already there. This goes
  // through the stored rows and lists each broken reference.
  expect(house.db.pragma('foreign_key_check')).toEqual([]);
});
