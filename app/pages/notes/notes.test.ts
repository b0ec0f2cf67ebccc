// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { aNote, uploadedPicture, writeNote } from '../../../server/community/testing';
import { newApp, openApp, type TestApp } from '../../testing/openApp';
import { tapInTurn as tap } from '../../testing/tapInTurn';
import { scrollToEnd } from '../shop/testing';

/**
 * The replaced picker stays in place, so every later tap on 添加图片 brings the same paths again until
 * a test offers others.
 */
const offerPictures = (app: TestApp, ...paths: string[]): void => {
  app.phone.platform.files.chooseImages = async () => ({ paths });
};

describe('a note', () => {
  it('is written once with its pictures, and liked, commented on and reported by another', async () => {
    const writer = await openApp('/pages/notes/index');
    expect(writer.text()).toContain('还没有笔记');
    await tap(writer, '新建笔记', '保存');
    expect(writer.phone.toasts.at(-1)).toBe('请输入标题');
    // The title carries markup on purpose: the tags have to come back as plain text below, and
    // would be missing from the page's text if they were rendered.
    await writer.fill('请输入标题', '<b>助词</b>');
    await writer.fill('学习心得', 'に表示存在');
    // One choice can hold readable and unreadable files together. The toast names the unreadable
    // one, while a.png still joins the note.
    writer.phone.platform.files.chooseImages = async () => ({ paths: ['a.png'], unreadable: ['torn.jpg'] });
    await tap(writer, '添加图片');
    expect(writer.phone.toasts.at(-1)).toBe('torn.jpg 无法读取，请换一张图片');
    offerPictures(writer, 'b.png', 'c.png');
    // With a.png there already, the first tap brings the count to 1 + 2 = 3, and the second goes
    // over the limit.
    await tap(writer, '添加图片', '添加图片');
    expect(writer.phone.toasts.at(-1)).toBe('最多 3 张图片');
    // The second 保存 must not write a second note, so the create requests are counted only after
    // two more seconds.
    await tap(writer, '添加标签', '语法', '保存', '保存');
    await writer.pass({ seconds: 2 });
    expect(writer.phone.asked('/note/create')).toHaveLength(1);
    expect(writer.text()).toMatch(/我的笔记.*<b>助词<\/b>.*语法/);

    // A second phone on the writer's server, so that the reader finds the note that was just
    // written.
    const reader = await openApp('/pages/community/notes', { server: writer.server });
    await tap(reader, '收藏 0', '<b>助词</b>', '点赞 0', '写评论');
    await reader.fill('写下您的评论', '有用');
    await tap(reader, '确定', '更多操作', '举报', '垃圾广告');
    expect(reader.controls('查看第')).toHaveLength(3);
    expect(reader.text()).toMatch(/评论 \(1\).*有用/);
    expect(reader.server.house.reports.latest()).toMatchObject([{ target_type: 'community_note', reason: '垃圾广告' }]);
    await tap(reader, '删除', '删除');
    expect(reader.text()).toContain('暂无评论');
    await reader.pressBack();
    // 收藏 was tapped in the list but 点赞 on the note's own page, so the list must also take over
    // what happened there.
    expect([reader.controls('点赞 1').length, reader.controls('收藏 1').length]).toEqual([1, 1]);
  });

  it('with pictures is there once when it is saved again after a lost answer', async () => {
    const app = await openApp('/pages/notes/edit');
    await app.fill('请输入标题', '助词');
    await app.fill('学习心得', 'に表示存在');
    offerPictures(app, 'a.png', 'b.png');
    // Only the answer is lost: the server has the note already when the second 保存 comes. The list
    // must then hold one note, with both pictures, and not two notes.
    app.network.fail('/note/create', 'answer-lost');
    await tap(app, '添加图片', '保存', '保存');
    expect(app.phone.toasts.at(-1)).toBe('保存成功');
    const { list } = app.server.house.notes.list(app.learner.id, '', { limit: 9, offset: 0 });
    expect(list.map(({ media_urls }) => media_urls.length)).toEqual([2]);
  });

  it('is not saved before it has loaded, and shows its changes on return', async () => {
    const app = await newApp();
    const { house } = app.server;
    const old = [await uploadedPicture(house, app.learner.id), await uploadedPicture(house, app.learner.id)];
    const id = await writeNote(app.learner, { media_urls: old });
    await app.open(`/pages/notes/detail?id=${id}`);
    // The editor opens without its note. Saving now would send a form that holds nothing of it, so
    // no update may be asked for until the reload has worked.
    app.network.fail('/note/detail');
    await tap(app, '更多操作', '编辑', '保存');
    expect(app.phone.asked('/note/update')).toEqual([]);
    offerPictures(app, 'new.png');
    await tap(app, '重新加载', '删除第 1 张图片', '添加图片', '公开', '私密');
    await app.fill('学习心得', '改过的内容');
    await tap(app, '保存');
    await app.pass({ seconds: 2 });
    expect(app.text()).toMatch(/笔记详情.*私密.*改过的内容/);
    // Deleting the first picture leaves old[1] in front, and the new one follows it under the path
    // its upload was given.
    expect(house.notes.detail(app.learner.id, id).media_urls).toEqual([old[1], expect.stringMatching(/^\/uploads/)]);
    // The note has just been made private, so the like is answered with a hint.
    await tap(app, '点赞');
    expect(app.phone.toasts.at(-1)).toBe('发布到社区后可点赞');
  });

  // Each row is a control and the choice made in it. Neither touches the title or the text, yet
  // both have to count as unsaved changes.
  it.each([
    ['添加标签', '听力'],
    ['公开', '私密'],
  ])('is not left without a question when only "%s" was changed', async (control, choice) => {
    const app = await newApp();
    const address = `/pages/notes/edit?id=${await writeNote(app.learner)}`;
    await app.open(address);
    await tap(app, control, choice, '返回', '继续编辑');
    expect(app.address()).toBe(address);
  });

  it('that another phone has changed meanwhile is not replaced without a question, but after a lost answer', async () => {
    const app = await newApp();
    const id = await writeNote(app.learner);
    // Reads the server's copy, since the editor shows its own text whether or not that was saved.
    const saved = () => app.server.house.notes.detail(app.learner.id, id).content;
    await app.open(`/pages/notes/edit?id=${id}`);
    // This write comes after the editor has loaded, so the editor holds an older state than the
    // server from here on.
    await app.learner.post('/note/update', { id, ...aNote({ content: '在另一台手机上写的' }) });
    await app.fill('学习心得', '这台手机');
    await tap(app, '保存', '取消');
    expect(saved()).toBe('在另一台手机上写的');
    // The overwrite reaches the server but the page is not told. The change it then finds there is
    // its own, so the next 保存 must go through without asking: no 覆盖 is tapped for it.
    app.network.fail('/note/update', 'answer-lost');
    await tap(app, '保存', '覆盖');
    await app.fill('学习心得', '这台手机上写的');
    await tap(app, '保存');
    expect(saved()).toBe('这台手机上写的');
  });

  it('keeps a comment that failed, and pages back from the one that was sent', async () => {
    const app = await newApp();
    const id = await writeNote(app.learner);
    // At 20 a page, 44 comments make pages of 20, 20 and 4, which the counts below rest on.
    for (let no = 1; no <= 44; no += 1) app.server.house.communityNotes.comment(app.learner.id, id, `第${no}条`);
    // As its writer sees it: who comes back finds the comments where they left them.
    await app.open(`/pages/notes/detail?id=${id}`);
    await tap(app, '加载更多评论');
    await app.open('/pages/notes/index');
    // Both loaded pages must still be there. A list that started afresh on return would show 20.
    await app.pressBack();
    expect(app.text().match(/第\d+条/g)).toHaveLength(40);

    await app.open(`/pages/notes/detail?communityId=${id}`);
    const shown = () => app.text().match(/第\d+条/g)!;
    app.network.fail('/note_community/commentList');
    // The second tap is on the failure text, which repeats the request that failed. The rows stay
    // meanwhile, and the page arrives once: 20 + 20 = 40.
    await tap(app, '加载更多评论', '评论加载失败，点击重试');
    expect(shown()).toHaveLength(40);

    app.network.fail('/note_community/commentCreate');
    await tap(app, '写评论');
    await app.fill('写下您的评论', '第45条');
    // Whose finger slips beside the prompt has written for nothing, if it closes.
    await app.pressBack();
    // The first 确定 fails. The prompt is opened again and sent without filling it in, so it must
    // have kept the text.
    await tap(app, '确定', '写评论', '确定');
    // The list starts a new run at the page that holds the sent comment: page 3, with comments 41
    // to 45, and not page 1.
    expect([shown()[0], shown().at(-1)]).toEqual(['第41条', '第45条']);
    await tap(app, '加载更早评论', '加载更早评论');
    // Two steps back give 5 + 20 + 20 = 45. The run then reaches from page 1 to page 3, and 3 × 20
    // covers the total, so no control is left for loading in either direction.
    expect([shown().length, shown()[0], app.controls('加载更')]).toEqual([45, '第1条', []]);
  });
});

describe('the lists of notes', () => {
  it('reach the 51st of my own', async () => {
    const app = await newApp();
    for (let no = 1; no <= 51; no += 1) app.server.house.notes.create(app.learner.id, aNote({ title: `第${no}篇` }));
    await app.open('/pages/notes/index');
    // The note written first comes last in the list, so it shows only after further loading. The
    // leading 第 keeps 第51篇 from matching.
    expect(app.text()).not.toContain('第1篇');
    await scrollToEnd(app);
    expect(app.text()).toContain('第1篇');
  });

  it('keep my notes on screen until those of another filter are there', async () => {
    const app = await newApp();
    await writeNote(app.learner, { title: '关于单词', tags: ['单词'] });
    await writeNote(app.learner, { title: '关于语法', tags: ['语法'] });
    await app.open('/pages/notes/index');
    // The answer is held until release is called, so the check after the tap sees the page while
    // the new filter is still loading.
    const release = app.network.hold('/note/list');
    await tap(app, '语法');
    expect(app.text()).toContain('关于单词');
    release();
    await app.settle();
    expect(app.text()).toMatch(/关于语法/);
    expect(app.text()).not.toContain('关于单词');
  });

  it('show the newest filter, and take back a like that did not arrive', async () => {
    const app = await newApp();
    await writeNote(app.learner, { title: '关于单词', tags: ['单词'] });
    await writeNote(app.learner, { title: '关于语法' });
    await app.open('/pages/community/notes');
    expect(app.text()).toContain('TOP笔记');
    // The answer for 单词 is held back while 语法 is chosen. Once released, it must not replace the
    // later choice, and the TOP笔记 of the unfiltered page must be gone too.
    const releaseFeed = app.network.hold('/note_community/feed');
    await tap(app, '单词');
    // Until the answer is there, the page shows what it has.
    expect(app.text()).toMatch(/关于单词|关于语法/);
    await tap(app, '语法');
    releaseFeed();
    await app.settle();
    expect(app.text()).toContain('关于语法');
    expect(app.text()).not.toMatch(/关于单词|TOP笔记/);

    app.network.fail('/note_community/toggleLike', 'answer-lost');
    // Holding the request as well makes both states visible: the like is counted at once as 1, and
    // goes back to 0 when its answer turns out to be lost.
    const releaseLike = app.network.hold('/note_community/toggleLike');
    await tap(app, '点赞 0');
    expect(app.controls('点赞 1')).toHaveLength(1);
    releaseLike();
    await app.settle();
    expect(app.controls('点赞 0')).toHaveLength(1);
  });
});
