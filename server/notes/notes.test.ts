/*
 * Tests notes through the HTTP routes, from the private list to the community feed. Each test
 * starts its own server with a writer and a reader, so no rows carry over. An answer has code 1
 * when it succeeds and 0 when it is refused, with the reason in `msg`. Where a route won't do,
 * `house` gives direct access to the services and the upload folder.
 */
import { existsSync } from 'node:fs';
import { describe, expect, it } from 'vitest';
import type { CommunityNoteRecord, NoteComment } from '../../contract/community';
import { aNote, uploadedPicture, writeNote } from '../community/testing';
import { type Caller, testServer } from '../testing';

async function twoLearners() {
  const server = await testServer();
  return { ...server, writer: server.learner(), reader: server.learner() };
}

/**
 * Keeps the order of the feed, so comparing the whole array checks the sorting as well as the
 * selection.
 */
const feedTitles = async (reader: Caller, query = {}): Promise<string[]> =>
  (await reader.get<{ list: CommunityNoteRecord[] }>('/note_community/feed', query)).data.list.map(
    ({ title }) => title,
  );

describe('notes', () => {
  it('are gone for others while private, and come back with their likes and comments', async () => {
    const { writer, reader } = await twoLearners();
    const id = await writeNote(writer);
    const note = { community_note_id: id };
    await reader.post('/note_community/toggleLike', note);
    const comment = await reader.post<{ id: number }>('/note_community/commentCreate', { ...note, content: '好' });

    // An update takes a whole draft, so `aNote` fills in the fields that this test doesn't care
    // about.
    await writer.post('/note/update', { id, ...aNote({ is_public: 0 }) });
    // Covers each way to reach the note from outside, a report included. The reader wrote the
    // comment and still can't delete it while the note is hidden.
    const refused = await Promise.all([
      reader.get('/note_community/detail', { id }),
      reader.get('/note_community/commentList', note),
      reader.post('/note_community/toggleLike', note),
      reader.post('/note_community/toggleFavorite', note),
      reader.post('/note_community/commentCreate', { ...note, content: '还在吗' }),
      reader.post('/note_community/commentDelete', comment.data),
      reader.post('/report/create', { target_type: 'community_note', target_id: id, reason: '其他' }),
    ]);
    expect(refused.map(({ code }) => code)).toEqual([0, 0, 0, 0, 0, 0, 0]);
    expect(await feedTitles(reader)).toEqual([]);
    // The writer still sees the note; the 0 says that it has no place in the community now.
    expect((await writer.get('/note/detail', { id })).data).toMatchObject({ community_note_id: 0 });

    // `aNote` makes a public note unless told otherwise, so this update also publishes it again.
    await writer.post('/note/update', { id, ...aNote({ title: '改过了' }) });
    // The counts also prove that the refused calls changed nothing: the like wasn't taken back, no
    // favourite was added, and there is still one comment.
    expect((await reader.get('/note_community/detail', { id })).data).toMatchObject({
      title: '改过了',
      stats: { like_count: 1, favorite_count: 0, comment_count: 1 },
      me: { liked: 1 },
    });
  });

  it('are read as own, changed and deleted by their writer alone, as comments are', async () => {
    const { writer, reader } = await twoLearners();
    const id = await writeNote(writer);
    const comment = await reader.post<{ id: number }>('/note_community/commentCreate', {
      community_note_id: id,
      content: '好',
    });
    // The third call shows that owning the note gives no right to delete what others wrote under
    // it.
    const answers = await Promise.all([
      reader.get('/note/detail', { id }),
      reader.post('/note/update', { id, ...aNote() }),
      writer.post('/note_community/commentDelete', comment.data),
    ]);
    expect(answers.map(({ msg }) => msg)).toEqual([
      ...Array<string>(2).fill('笔记不存在或已删除'),
      '只能删除自己的评论',
    ]);
    // Deleting another's note isn't refused; it just finds no row. The next line shows that the
    // note is still there.
    await reader.post('/note/delete', { id });
    expect((await writer.get('/note/detail', { id })).code).toBe(1);
    expect((await reader.get('/note/list')).data).toEqual({ list: [], total: 0 });
  });

  it('say what is wrong with a draft', async () => {
    const { house, writer, reader } = await twoLearners();
    const [own, foreign] = [await uploadedPicture(house, writer.id), await uploadedPicture(house, reader.id)];
    // Each key is the message expected for the fields beside it. The blank title holds a
    // zero-width space, which `trim` alone would leave standing. The foreign picture exists, but
    // was uploaded by the other learner.
    const drafts = {
      请输入标题: { title: ' \u200b ' },
      请输入内容: { content: '\n' },
      '标题最多 50 字': { title: '题'.repeat(51) },
      '内容最多 2000 字': { content: '长'.repeat(10_000) },
      '图片无效，请重新选择': { media_urls: [foreign] },
      '最多 3 张图片': { media_urls: [own, own, own, own] },
    };
    for (const [text, fields] of Object.entries(drafts)) {
      expect((await writer.post('/note/create', aNote(fields))).msg).toBe(text);
    }
    // Each flower takes two UTF-16 units, so this title has a `length` of 100. It passes because
    // the limit counts characters.
    expect((await writer.post('/note/create', aNote({ title: '🌸'.repeat(50) }))).code).toBe(1);
  });

  it('give up the files that they no longer show', async () => {
    const { house, writer } = await twoLearners();
    const pictures = [await uploadedPicture(house, writer.id), await uploadedPicture(house, writer.id)];
    // Looks at the disk anew on each call.
    const kept = () => pictures.map((path) => existsSync(house.uploads.placeOf({ path })));
    const id = await writeNote(writer, { media_urls: pictures });
    // Drops the first picture and keeps the second, so only the first file may disappear.
    await writer.post('/note/update', { id, ...aNote({ media_urls: pictures.slice(1) }) });
    expect(kept()).toEqual([false, true]);
    await writer.post('/note/delete', { id });
    expect(kept()).toEqual([false, false]);
  });

  it('are recommended by their echo, and found by tag and by the keyword as it stands', async () => {
    const { house, writer, reader } = await twoLearners();
    const liked = await writeNote(writer, { title: '100% 有用', tags: ['单词', '例句'] });
    await writeNote(writer, { title: '1000 词', content: 'JLPT' });
    // One favourite is enough to lift the older note above the newer one in the recommended order.
    await reader.post('/note_community/toggleFavorite', { community_note_id: liked });
    expect(await feedTitles(writer)).toEqual(['100% 有用', '1000 词']);
    expect(await feedTitles(writer, { tab: 'latest' })).toEqual(['1000 词', '100% 有用']);
    expect(await feedTitles(writer, { tag: '例句' })).toEqual(['100% 有用']);
    // As a wildcard, the percent sign would let this match '1000 词' too. Likewise, the underscore
    // in the next search would match both titles.
    expect(await feedTitles(writer, { keyword: '0%' })).toEqual(['100% 有用']);
    expect(await feedTitles(writer, { keyword: '1_0' })).toEqual([]);
    // Found in the content, not the title, and regardless of case.
    expect(await feedTitles(writer, { keyword: 'jlpt' })).toEqual(['1000 词']);
    // The favourite goes with the reader's account, so the note loses its lead and the newer one
    // comes first again.
    await house.accountDeletions.remove(reader.id);
    expect(await feedTitles(writer)).toEqual(['1000 词', '100% 有用']);
  });

  it('answer the page that holds the comment in focus', async () => {
    const { house, writer } = await twoLearners();
    const id = await writeNote(writer);
    // The texts count from 1, so the first one on a page tells where that page begins.
    const comments = Array.from({ length: 45 }, (_, at) => house.communityNotes.comment(writer.id, id, `${at + 1}`));
    const pageFor = async (focus: number) => {
      const query = { community_note_id: id, page: 1, focus_id: focus };
      const { data } = await writer.get<{ list: NoteComment[]; page: number }>('/note_community/commentList', query);
      return [data.page, data.list[0]?.content];
    };
    // These are the 20th, 21st and 45th comments, on both sides of a page border at 20 per page.
    // No comment has the id 999, so the page asked for is returned.
    expect(await Promise.all([comments[19]!, comments[20]!, comments[44]!, 999].map(pageFor))).toEqual([
      [1, '1'],
      [2, '21'],
      [3, '41'],
      [1, '1'],
    ]);
  });
});
