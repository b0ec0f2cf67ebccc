/*
 * Tests that a deleted account leaves nothing of its learner behind, from the request down to the
 * bytes on the disk. The schema itself is asked which columns name a learner, so a table added
 * later is covered without a change here; the check of the foreign keys and the search for
 * leftover rows both rest on that list. The tests between and after them send requests as a
 * learner, run the operator's commands on the same house and look at what remains.
 */
import { existsSync, readFileSync } from 'node:fs';
import { expect, it, onTestFinished, vi } from 'vitest';
import { toneWav } from '../../e2e/kit/tone';
import type { Db } from '../database/database';
import { databaseFile } from '../house';
import { testAddress } from '../shop/testShop';
import { learnNext } from '../statistics/testing';
import { testServer } from '../testing';
import { accountCommands } from './commands';

/** Every column of the schema that names a learner: by its name, or by what it refers to. */
const learnerColumns = (db: Db) =>
  db
    .prepare<[], { table: string; column: string; target: string | null; onDelete: string | null }>(
      `SELECT t.name AS "table", c.name AS "column", k."table" AS target, k.on_delete AS onDelete
       FROM sqlite_schema t JOIN pragma_table_info(t.name) c
         LEFT JOIN pragma_foreign_key_list(t.name) k ON k."from" = c.name
       WHERE t.type = 'table' AND (c.name LIKE '%user_id' OR k."table" = 'user')`,
    )
    .all();

it('has no table in which a learner would outlive the account, or keep it from going', async () => {
  const { house } = await testServer();
  const columns = learnerColumns(house.db);
  // CASCADE takes the row along, and SET NULL keeps the row but forgets the learner. A `user_id`
  // without a foreign key has no target and fails.
  const follows = ({ target, onDelete }: (typeof columns)[number]) =>
    target !== null && (onDelete === 'CASCADE' || onDelete === 'SET NULL');
  // The join gives a column one row for each foreign key on it, so a column counts as kept only if
  // none of its rows follows the account.
  const kept = columns.filter(
    (one) => !columns.some((key) => key.table === one.table && key.column === one.column && follows(key)),
  );
  // Without this, a query that finds no columns would pass the next check as well.
  expect(columns).toContainEqual(expect.objectContaining({ table: 'points_log' }));
  expect(kept).toEqual([]);
});

it('files one request, for the exact word only', async () => {
  const { house, learner } = await testServer();
  const me = learner();
  const ask = (confirmation: string) => me.post('/feedback/requestAccountDeletion', { confirmation });
  // Only the blank at the end differs from the accepted word.
  expect((await ask('注销账号 ')).code).toBe(0);
  // The general form must not file a deletion either, or the confirmation could be passed by.
  expect((await me.post('/feedback/submit', { type: 'account_deletion', content: '注销' })).code).toBe(0);
  expect(house.feedback.deletionRequests()).toEqual([]);
  const { data } = await ask('注销账号');
  // Asking again gives back the same request instead of filing a second one.
  expect([data, (await ask('注销账号')).data]).toEqual([{ id: 1, status: 'pending' }, data]);
});

it('closes a request whose learner stays, and takes one after an answer for a new one', async () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  const { house, learner } = await testServer();
  const me = learner();
  const ask = async () =>
    (await me.post<{ id: number }>('/feedback/requestAccountDeletion', { confirmation: '注销账号' })).data.id;
  const operate = async (command: string, ...words: string[]) =>
    accountCommands[`account ${command}`]!.run(house, ...words);
  const first = await ask();
  house.feedback.answer(first, '确定吗？');
  await operate('deletions');
  expect(log.mock.lastCall?.[0]).toMatch(new RegExp(`^${first}  2026-.*  \\(answered\\)`));

  const second = await ask();
  // `toMatchObject` compares the length of an array too, so the answered request must be gone from
  // the list.
  expect(house.feedback.deletionRequests()).toMatchObject([{ id: second, answered: 0 }]);
  await operate('keep', String(second));
  expect(house.feedback.deletionRequests()).toEqual([]);
  // Neither is open now, so each number is looked up as a mobile number, and no account has it.
  for (const request of [first, second]) await expect(operate('delete', String(request))).rejects.toThrow('no account');
  expect((await me.get('/user/index')).code).toBe(1);
  expect(await ask()).toBeGreaterThan(second);
});

it('waits for what is still open, then leaves no row, code, file or login, and the number is free', async () => {
  const log = vi.spyOn(console, 'log').mockImplementation(() => {});
  onTestFinished(() => log.mockRestore());
  const { house, learner } = await testServer({ shipped: true });
  const { db } = house;
  const [me, other] = [learner(), learner()];
  const entryId = house.dictionary.named('猫', 'ねこ')!.id;
  const take = await house.uploads.keep(me.id, Buffer.from(toneWav(1)));
  // The same sound from somebody else: its file must outlast the deletion.
  const othersTake = await house.uploads.keep(other.id, Buffer.from(toneWav(1)));
  house.pronunciations.add({ entryId, userId: me.id, attachmentId: take.id, audioPath: take.path });
  const thread = house.comments.add({ entryId, userId: other.id, content: '可爱' });
  house.comments.add({ entryId, userId: me.id, parentId: thread, content: '同意' });
  // A reply by another to the learner stays, but must lose the name it refers to.
  house.comments.add({ entryId, userId: other.id, parentId: thread, replyTo: me.id, content: '谢谢' });
  const { code: captcha } = house.emails.issueCode(me.id, 'li@mail.example', '127.0.0.1');
  // Binds the address, for the codes of an account are found by its number and its e-mail address.
  // The code issued next lies under the number, so both ways are tried.
  house.emails.change(me.id, 'li@mail.example', { captcha, network: '127.0.0.1' });
  house.codes.issue(me.mobile, 'changepwd', '127.0.0.1');
  house.workbooks.join(me.id, 1);
  learnNext(house, me.id, 30);
  house.studyEvents.add(me.id, { kind: 'words', amount: 1000 });
  await me.get('/avatar_frame/catalog');
  await me.post('/reminder/settingSave', { is_enabled: 1 });
  const { data } = await me.post<{ id: number }>('/feedback/requestAccountDeletion', { confirmation: '注销账号' });
  // The request must still be found behind ten later messages.
  for (let count = 0; count < 10; count += 1) house.feedback.add(me.id, 'other', `${count}`);
  const remove = async (id = me.id) => accountCommands['account delete']!.run(house, String(data.id), String(id));
  const tablesWith = (userId: number) =>
    learnerColumns(db).filter(({ table, column }) =>
      db.prepare(`SELECT 1 FROM ${table} WHERE ${column} = ?`).get(userId),
    );

  let underWay: string | undefined = 'a parcel is under way';
  // The hold is asked anew at each attempt, so clearing the variable is enough to let the deletion
  // through.
  house.accountDeletions.holdUpWhen(() => underWay);
  // The id that the operator means is not the one of this request.
  await expect(remove(other.id)).rejects.toThrow(`(${me.id})`);
  await expect(remove()).rejects.toThrow('a parcel is under way');
  // The refused attempt has removed nothing. It also shows that the steps above filled many
  // tables, without which the empty list at the end would prove little.
  expect(tablesWith(me.id).length).toBeGreaterThan(10);

  underWay = undefined;
  // Broken off before its last step, it goes on with the same command.
  db.exec(`CREATE TRIGGER broken BEFORE DELETE ON user BEGIN SELECT RAISE(ABORT, 'the disk is full'); END`);
  // The last transaction is rolled back as a whole: the account, its codes and the paths of its
  // files are still there, and so is the request by which the command finds the learner.
  await expect(remove()).rejects.toThrow('full');
  db.exec('DROP TRIGGER broken');
  await remove();
  expect(tablesWith(me.id)).toEqual([]);
  // Codes have no key to `user`. All that were issued here belong to the learner, so the table
  // must be empty.
  expect(db.prepare('SELECT * FROM one_time_code').all()).toEqual([]);
  expect([take, othersTake].map((file) => existsSync(house.uploads.placeOf(file)))).toEqual([false, true]);
  expect((await me.get('/user/index')).code).toBe(401);
  expect((await other.get('/comment/list', { entry_id: entryId })).data).toMatchObject({
    list: [{ replies: [{ content: '谢谢', reply_to_nickname: '' }] }],
  });
  // Logging in with the freed number opens a new account that inherits no points.
  expect((await learner(me.mobile).get('/points/account')).data).toMatchObject({ balance: 0 });
});

it('leaves nothing of the learner to be read in the file of the database', async () => {
  const { house, learner } = await testServer({ data: () => {} });
  const me = learner('13912345678');
  await me.post('/shop/addressSave', { ...testAddress });
  // Fifty messages of 400 characters, at three bytes each, make 60,000 bytes, far more than one
  // database page of the usual 4096.
  for (let count = 0; count < 50; count += 1)
    house.support.send(me.id, { content: '我的秘密'.repeat(100), request_id: `${count}` });
  const file = databaseFile(house.settings);
  const remains = () => {
    // With a write-ahead log, changes stand in the `-wal` file before they reach the main one, so
    // both are searched.
    const written = Buffer.concat([file, `${file}-wal`].map((name) => readFileSync(name)));
    return [me.mobile, testAddress.name, testAddress.detail, '我的秘密'].filter((text) => written.includes(text));
  };

  // All four texts must be found first, or finding none later would mean nothing.
  expect(remains()).toHaveLength(4);
  await house.accountDeletions.remove(me.id);
  // Deleting rows is not enough for this: SQLite may leave their bytes in free pages until
  // something overwrites them.
  expect(remains()).toEqual([]);
});
