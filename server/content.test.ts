/*
 * Tests how content files reach the running app. The first test edits a small folder of its own
 * and calls `refresh` after each change, then looks at the result through the API as a phone
 * would. The second starts with the shipped content and checks that the sample voices are there
 * once and fit together.
 */
import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import type { ArticleDetail, ArticlePage } from '../contract/article';
import type { CommentPage } from '../contract/comment';
import type { PronunciationPage } from '../contract/pronunciation';
import { Content } from './content';
import { testWord } from './dictionary/testWord';
import { readVoices, settleVoices } from './people/sampleVoices';
import { testServer } from './testing';

/** A content folder of one word and one article, to be edited. */
function contentFolder() {
  // A folder for each test, as the files are changed and removed. `shop` stays empty but must
  // exist, because `refresh` lists it, while a missing folder of papers counts as no papers.
  const folder = mkdtempSync(join(tmpdir(), 'varnelo-content-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  for (const name of ['compiled', 'articles', 'shop']) mkdirSync(join(folder, name));
  const write = (name: string, text: string) => writeFileSync(join(folder, name), text);
  // One record a line between the lines of the brackets, as `readRecords` demands. JSON on a
  // single line would be refused.
  const writeWord = (gloss: string) =>
    write(
      'compiled/dictionary.json',
      `[\n${JSON.stringify(testWord({ id: 1, headword: '山', kana: 'やま', gloss }))}\n]\n`,
    );
  const writeArticle = (name: string, title: string, day: string) =>
    write(`articles/${name}.md`, `---\ntitle: ${title}\nlevel: 初级\npublished: ${day}\n---\n\n<p>${title}</p>\n`);
  write('compiled/reserve.json', '[]');
  write('compiled/wordbooks.json', '[]');
  write('compiled/listening.json', JSON.stringify({ groups: [], scenes: [], dialogues: [], videos: [], articles: [] }));
  // Must be passed over: it has none of the fields that an article begins with.
  write('articles/README.md', 'No article.');
  return { folder, write, writeWord, writeArticle, remove: (name: string) => rmSync(join(folder, name)) };
}

it('shows edited words and articles without a restart, and keeps what learners added to them', async () => {
  const { house, learner, clock } = await testServer();
  const { folder, write, writeWord, writeArticle, remove } = contentFolder();
  const phone = learner();
  const gloss = async () =>
    (await phone.get<{ list: { primary_gloss: string }[] }>('/dict/entries', { keyword: '山' })).data.list[0]
      ?.primary_gloss;
  const titles = async () => (await phone.get<ArticlePage>('/article/list')).data.list.map(({ title }) => title);

  writeWord('山');
  writeArticle('rain', '雨', '2026-11-30');
  writeArticle('snow', '雪', '2026-12-02');
  // The same `Content` is used to the end, since it remembers which state of the files it has
  // read.
  const content = new Content(house, folder);
  content.refresh();
  // The article dated 2026-12-02 is read but not shown yet.
  expect([await gloss(), await titles()]).toEqual(['山', ['雨']]);
  const { id } = (await phone.get<ArticlePage>('/article/list')).data.list[0]!;
  // Ties something of a learner to the article, to see whether it outlives the edit.
  await phone.post('/article/comment', { id, content: '好' });

  // A copy that is only newer holds nobody up.
  let replaced = 0;
  house.dictionary.onReplaced(() => (replaced += 1));
  // The size stays and the time changes, so the file counts as another version and is read again.
  // As its records are the same, the dictionary must not report a replacement.
  utimesSync(join(folder, 'compiled/dictionary.json'), 1, 1);
  content.refresh();
  expect(replaced).toBe(0);

  // A dictionary that is still being written is not taken for a shorter one.
  write(
    'compiled/dictionary.json',
    `[\n${JSON.stringify(testWord({ id: 2, headword: '川', kana: 'かわ', gloss: '河' }))},\n`,
  );
  // The last whole line is a record and not the closing bracket, so `readRecords` throws before
  // anything is taken over. The old entry stays.
  expect(() => content.refresh()).toThrow('no whole list');
  expect(await gloss()).toBe('山');

  writeWord('山峰');
  // An article is known by the name of its file. The new title therefore goes to the same id, and
  // the comment is still counted.
  writeArticle('rain', '下雨天', '2026-11-30');
  content.refresh();
  expect([await gloss(), await titles()]).toEqual(['山峰', ['下雨天']]);
  expect((await phone.get<ArticleDetail>('/article/detail', { id })).data).toMatchObject({ id, comment_count: 1 });

  // One that is dated ahead appears on its day.
  clock.pass({ days: 1 });
  remove('articles/rain.md');
  // Nothing in the snow article has changed; it appears because its day has come. The removed file
  // takes its article out of the list, and its id is answered with a refusal.
  content.refresh();
  expect(await titles()).toEqual(['雪']);
  expect(await phone.get('/article/detail', { id })).toMatchObject({ code: 0, msg: '文章不存在或已下架' });
});

it('begins an install with people who have something to say', async () => {
  const { house, guest, app } = await testServer({ shipped: true, samples: true });
  const voices = readVoices();
  // A second start adds nothing.
  settleVoices(house, voices);

  const { id } = house.dictionary.named('勉強', 'べんきょう')!;
  // An entry is named by more than its headword here, so only the beginning is compared.
  const study = voices.find(({ entry }) => entry.startsWith('勉強'))!;
  const { list, total } = (await guest.get<CommentPage>('/comment/list', { entry_id: id, sort: 'hot', page_size: 100 }))
    .data;
  // Would be twice as many if the second settling had added the comments again.
  expect(total).toBe(study.comments!.length);
  // Sorted by `hot`, the most liked comment has to come first. Comments without `likes` count as
  // 0.
  expect(list[0]!.like_count).toBe(Math.max(...study.comments!.map(({ likes = 0 }) => likes)));
  const discussed = list.find((comment) => comment.reply_count > 20)!;
  // Asks for 100 at once, so that the official reply is found even when it comes late in a long
  // thread.
  const replies = await guest.get<CommentPage>('/comment/replies', { comment_id: discussed.id, page_size: 100 });
  expect(replies.data.list.some((reply) => reply.is_official)).toBe(true);
  const recordings = (await guest.get<PronunciationPage>('/pronunciation/list', { entry_id: id })).data;
  expect(recordings.total).toBe(study.recordings!.length);
  // Fetches the recording from the app itself, which shows that the address leads to an audio file
  // and not just to a row.
  expect((await app.inject(recordings.list[0]!.audio_url)).headers['content-type']).toBe('audio/mpeg');

  const articles = (await guest.get<ArticlePage>('/article/list')).data.list;
  // More than five different counts, so the likes are spread and not one number for all articles.
  expect(new Set(articles.map((article) => article.like_count)).size).toBeGreaterThan(5);
  expect(articles.every((article) => article.view_count >= article.like_count)).toBe(true);

  // Every word that they speak about has an entry.
  const spokenAbout = house.db.prepare('SELECT COUNT(DISTINCT entry_id) FROM word_comment').pluck().get();
  // Compares entries, not comments. A voice whose word is missing from the dictionary, or two
  // voices for one entry, would make the left side smaller.
  expect(spokenAbout).toBe(voices.filter(({ comments = [] }) => comments.length > 0).length);
});
