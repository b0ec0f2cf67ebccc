// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { newApp } from '../../testing/openApp';

/** 猫 lies in the default folder; 開く【ひらく】 and 猫 in "100% 难词"; a third folder is empty. */
async function withFolders() {
  const app = await newApp();
  const { favorites, dictionary } = app.server.house;
  const user = app.learner.id;
  const [cat, open] = [dictionary.named('猫', 'ねこ')!.id, dictionary.named('開く', 'ひらく')!.id];
  // Starring puts the word into the default folder, and the answer tells which one that is.
  const first = favorites.toggle(user, cat).folder!.id;
  const [hard, empty] = ['100% 难词', '空的'].map(
    (name) => favorites.create(user, { name, color: '#3b82f6', type: 'custom' }).id,
  );
  // This replaces all folders of the word, so the default one is named again to keep it. 開く goes
  // in after 猫 and therefore stands above it while the newest come first.
  favorites.setFolders(user, cat, [first, hard!]);
  favorites.setFolders(user, open, [hard!]);
  // Reads the server's store at each call, so a test sees what has changed since.
  const names = () => favorites.folders(user).map(({ name }) => name);
  return { app, cat, open, first, hard, empty, names, foldersOf: (id: number) => favorites.foldersOf(user, id) };
}

it('lists, filters and makes folders, and tells a failure from an empty list', async () => {
  const { app, names } = await withFolders();
  app.network.fail('/favorite/folders');
  await app.open('/pages/wordbook/collect');
  expect(app.text()).toContain('收藏夹加载失败');
  await app.tap('重新加载');
  expect(app.text()).toMatch(/我的收藏 ?默认 ?共 1 个单词/);
  await app.tap('自建');
  // 自建 shows the learner's own folders, and 我的收藏 is the default one. The keyword would match it,
  // but it must not appear here.
  await app.fill('搜索收藏夹', '我的');
  expect(app.text()).toContain('没有匹配的收藏夹');

  await app.tap('添加');
  await app.tap('确定');
  await app.fill('请输入收藏夹名称', ' 我的动词 ');
  await app.tap('红色');
  // Here the request arrives and its answer is lost. The folder may thus exist already when the
  // learner tries again, and still there must be just one of that name in the end.
  app.network.fail('/favorite/createFolder', 'answer-lost');
  await app.tap('确定');
  await app.tap('确定');
  expect(app.phone.toasts.slice(-4)).toEqual(['请输入收藏夹名称', '网络请求失败', '创建失败', '已创建']);
  expect(names().filter((name) => name === '我的动词')).toHaveLength(1);
  await app.tap('我的动词');
  // The colour picked for the folder goes along in the address.
  expect(app.address()).toContain('color=%23ef4444');
  expect(app.text()).toContain('收藏夹还没有单词');
});

it('hands a folder with words to the training that asked for one', async () => {
  const { app, hard } = await withFolders();
  await app.open('/pages/kana/index');
  const heard: unknown[] = [];
  // The listener has to be in place before a folder is tapped. The empty folder brings a toast and
  // keeps the page open; the one with words is handed over and the page closes.
  (await app.stack.push('/pages/wordbook/collect?selection_mode=training')).on('onTrainingFolderSelected', (folder) =>
    heard.push(folder),
  );
  await app.settle();
  await app.tap('空的');
  await app.tap('难词');
  expect([app.phone.toasts, heard]).toEqual([['该收藏夹暂无单词'], [{ folder_id: hard, name: '100% 难词' }]]);
  expect(app.address()).toBe('/pages/kana/index');
});

it('opens and speaks the very entry of a row, and unstars or deletes in this folder alone', async () => {
  const { app, cat, open, first, foldersOf } = await withFolders();
  await app.open('/pages/wordbook/collect');
  await app.tap('难词');
  expect(app.text()).toMatch(/100% 难词.*開く.*猫/);
  await app.tap('按时间排序');
  expect(app.text()).toMatch(/正序排序.*猫.*開く/);
  await app.tap('播放 開く');
  // The sound is asked for by kana and entry id, so that the row's own entry is spoken and not
  // another one written alike.
  expect(decodeURIComponent(app.phone.sounds.at(-1)!.src)).toContain(`text=ひらく&entry_id=${open}`);
  await app.tap(/^開く/);
  expect(app.address()).toContain(`id=${open}`);
  await app.pressBack();

  await app.tap('取消收藏 猫');
  // The word has left this folder but still lies in the default one.
  expect(foldersOf(cat)).toEqual([first]);
  await app.tap('编辑');
  await app.tap('全选');
  // After the failed deletion the word must still be selected, so the second tap works without
  // choosing it again.
  app.network.fail('/favorite/removeFromFolder');
  await app.tap('删除所选');
  expect(app.text()).toContain('已选择 1 项');
  await app.tap('删除所选');
  await app.pressBack();
  // The list of folders has to show the new count when the learner comes back to it.
  expect(app.text()).toMatch(/100% 难词 ?共 0 个单词/);
});

it("saves no folders before the word's own have been read, and leaves once", async () => {
  const { app, cat, first, hard, empty, foldersOf } = await withFolders();
  await app.open('/pages/kana/index');
  // The word's own folders cannot be read twice in a row. Saving then would put the word into 空的
  // alone and take it out of the other two, so 确定 must leave the server's data untouched.
  app.network.fail('/favorite/wordFolders', 'request-lost', 2);
  await app.open(`/pages/wordbook/folder-picker?entry_id=${cat}`);
  await app.tap('空的');
  await app.tap('确定');
  await app.tap('确定');
  expect(foldersOf(cat)).toEqual([first, hard]);

  await app.tap('自建');
  // By now the folders are known, and this tap unticks 难词. 空的 is still ticked from before, which
  // leaves it and the default folder.
  await app.tap('难词');
  await app.tap('确定');
  // A tap during the saving must neither save again nor close a second page.
  await app.tap('保存中…');
  await app.pass({ seconds: 1 });
  expect([foldersOf(cat), app.address()]).toEqual([[first, empty], '/pages/kana/index']);
});

it('says that the login has ended, and not that the folders are saved', async () => {
  const { app, cat, first, hard, foldersOf } = await withFolders();
  await app.open(`/pages/wordbook/folder-picker?entry_id=${cat}`);
  // Ends the login at the server while the picker is already open, so the refusal comes with the
  // save.
  await app.learner.post('/user/logout');
  await app.tap('空的');
  await app.tap('确定');
  expect([app.phone.toasts, foldersOf(cat)]).toEqual([['请先登录'], [first, hard]]);
});
