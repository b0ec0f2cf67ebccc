// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { answerTo, aQuestion, askQuestion, writeNote } from '../../../server/community/testing';
import { newApp, openApp } from '../../testing/openApp';
import { tapInTurn as tap } from '../../testing/tapInTurn';
import { scrollToEnd } from '../shop/testing';

describe('a question', () => {
  it('is asked once, answered, liked, kept and solved', async () => {
    const asker = await openApp('/pages/community/qa');
    // Sent with an empty form, so the title is refused before anything else is written.
    await tap(asker, '提问', '发布');
    expect(asker.phone.toasts.at(-1)).toBe('标题至少5个字');
    await asker.fill('问题标题', '生憎怎么读呢');
    await asker.fill('详细描述', '在小说里看到的');
    // The second tap on 发布 comes on purpose: just one request may go out.
    await tap(asker, '阅读', '发布', '发布');
    // Time has to pass before the list is looked at, as the form does not close at the very moment
    // of success.
    await asker.pass({ seconds: 2 });
    expect(asker.phone.asked('/qa/questionCreate')).toHaveLength(1);
    expect(asker.text()).toMatch(/疑问互助.*阅读.*1分钟前.*生憎怎么读呢/);

    // A second app on the same server, so the question just asked is there to be answered.
    const helper = await openApp('/pages/community/qa', { server: asker.server });
    await tap(helper, '生憎怎么读呢', '点赞 0', '更多操作', '收藏');
    await helper.fill('写回答', '长'.repeat(10_000));
    await tap(helper, '发送');
    // A refused answer stays in the box at its full length, so the learner can shorten it.
    expect([helper.phone.toasts.at(-1), helper.state()['myAnswer']]).toEqual(['回答最多 1000 字', '长'.repeat(10_000)]);
    await helper.fill('写回答', 'あいにく');
    // Holding the request makes the second tap on 发送 fall while the first answer is still on its
    // way.
    const release = helper.network.hold('/qa/answerCreate');
    await tap(helper, '发送', '发送');
    release();
    await tap(helper, '赞同 0');
    // One control for 赞同 in all means one answer: a second one sent by the double tap would bring
    // its own.
    expect([
      helper.controls('赞同 1').length,
      helper.controls('赞同').length,
      helper.controls('点赞 1').length,
    ]).toEqual([1, 1, 1]);

    // Solved directly on the server, without the open page hearing of it. The list has to show it
    // after the step back.
    helper.server.house.helpBoard.chooseBest(1);
    await helper.pressBack();
    expect(helper.text()).toContain('✓ 已解决');
    await tap(helper, '我的收藏', '生憎怎么读呢');
    expect(helper.text()).toMatch(/✓ 最佳回答.*あいにく/);
    await tap(helper, '更多操作', '取消收藏');
    // The list of favourites must also be up to date on coming back, not as it was when it was
    // left.
    await helper.pressBack();
    expect(helper.text()).toContain('还没有收藏的问题');
  });

  // Each row is a page and the label of a field on it; writing there must be enough to make the
  // page ask.
  it.each([
    ['/pages/community/ask', '详细描述'],
    ['/pages/notes/edit', '学习心得'],
    ['/pages/community/question-detail?id=1', '写回答'],
    ['/pages/shop/rate', '评价内容'],
    ['/pages/wordbook/create', '请输入词本名称'],
    ['/pages/profile/edit', '简介'],
    ['/pages/profile/contact', '问题反馈'],
    ['/pages/shop/service', '留言内容'],
    ['/pages/shop/aftersale-apply', '补充说明'],
    ['/pages/shop/address-edit', '街道'],
  ])('is not lost by a step back from %s while it is written', async (page, field) => {
    const app = await newApp();
    // Gives `question-detail?id=1` a question to show.
    app.server.house.helpBoard.ask(app.learner.id, aQuestion());
    await app.open(page);
    // An untouched form must not ask, or each step back would be held up.
    expect(app.stack.wouldLose()).toBe(false);
    await app.fill(field, '写到一半');
    expect(app.stack.wouldLose()).toBe(true);
    await app.pressBack();
    // Both ways out are tried, the system's step back and the page's own 返回, and after both the
    // learner is still on the page.
    await tap(app, '继续编辑', '返回', '继续编辑');
    expect(app.address()).toBe(page);
    await tap(app, '返回', '放弃');
    expect(app.address()).toBe('/pages/index/index');
  });

  it.each([
    ['/pages/community/ask', '发布', '/qa/questionCreate'],
    ['/pages/notes/edit?id=1', '保存', '/note/update'],
  ])('is not lost by a step back from %s with new pictures, or on its way to the server', async (page, send, path) => {
    const app = await newApp();
    // The note that `edit?id=1` opens.
    await writeNote(app.learner);
    await app.open(page);
    // Stands in for the picker and hands over one picture at once.
    app.phone.platform.files.chooseImages = async () => ({ paths: ['sign.png'] });
    await tap(app, '添加图片');
    // Nothing is written yet: the picture alone must bring up the question.
    await app.pressBack();
    await tap(app, '继续编辑');
    await app.fill('标题', '这个字怎么读呢');
    await app.fill(page.includes('ask') ? '描述' : '心得', '见图');

    // Sending has two stages here: the upload is held, so the page can be left in the middle of
    // it, and the request after it fails once the upload is released.
    app.network.fail(path);
    const release = app.network.hold('/common/upload');
    await tap(app, send);
    // Nobody writes what would not be sent any more.
    expect(app.root().querySelector('textarea')!.closest('[inert=""], [inert=true]')).not.toBeNull();
    await app.pressBack();
    // The upload's loading indicator has to be gone, as it would cover the question.
    expect(app.phone.loading).toBeNull();
    await tap(app, '继续编辑');
    release();
    await app.settle();
    expect(app.phone.toasts.at(-1)).toContain('网络');
    // This time the sending succeeds, so the step back that follows leaves without a question.
    await tap(app, send);
    await app.pressBack();
    expect(app.address()).toBe('/pages/index/index');
  });

  it('is left at once by who has tapped "reply" and written nothing', async () => {
    const app = await newApp();
    const id = await askQuestion(app.learner);
    await answerTo(app.learner, id);
    await app.open(`/pages/community/question-detail?id=${id}`);
    await tap(app, '回复', '发送');
    // The name that 回复 puts into the box does not count as text: nothing is sent, and leaving asks
    // nothing.
    expect([app.phone.toasts.at(-1), app.phone.asked('/qa/answerCreate')]).toEqual(['请输入内容', []]);
    await app.pressBack();
    expect(app.address()).toBe('/pages/index/index');
  });

  it('takes the name of whom a reply is for before what was written, one at a time', async () => {
    const app = await newApp();
    const id = await askQuestion(app.learner);
    // Two answers by different learners, so there are two names to choose from.
    for (const helper of [app.learner, app.server.learner()]) await answerTo(helper, id);
    await app.open(`/pages/community/question-detail?id=${id}`);
    await app.fill('写回答', '写到一半');
    for (const at of [0, 1]) {
      await app.tap('回复', at);
      // `\S+` cannot cross a blank, so the pattern has room for one name only: the second reply
      // must replace the first name, not add to it.
      expect(app.state()['myAnswer']).toMatch(/^@\S+ 写到一半$/);
    }
    // What is on its way would stand there once more when it has arrived.
    const release = app.network.hold('/qa/answerCreate');
    // 回复 is tapped while the answer is still held; had it put a name before the old text, the box
    // would not be empty at the end.
    await tap(app, '发送', '回复');
    release();
    await app.settle();
    expect(app.state()['myAnswer']).toBe('');
  });

  it('with a picture is there once when it is sent again after a lost answer', async () => {
    const app = await openApp('/pages/community/ask');
    await app.fill('问题标题', '这个字怎么读呢');
    await app.fill('详细描述', '见图');
    app.phone.platform.files.chooseImages = async () => ({ paths: ['sign.png'] });
    const removed: string[] = [];
    // Records each path that is given back instead of removing anything.
    app.phone.platform.files.remove = async (path) => void removed.push(path);
    // The server stores the question but its answer gets lost, so the page takes the first try for
    // a failure and the second tap sends it again.
    app.network.fail('/qa/questionCreate', 'answer-lost');
    await tap(app, '添加图片', '发布', '发布');
    expect(app.phone.toasts.at(-1)).toBe('发布成功');
    const { list } = app.server.house.helpBoard.list(app.learner.id, 0, '', { limit: 9, offset: 0 });
    // The list must match in length too, so a second copy of the question would fail here.
    expect(list).toMatchObject([{ images: [expect.stringMatching(/^\/uploads/)] }]);
    // Right after the success the picture is still kept; it is given back only once the page has
    // closed, which the next lines wait for.
    expect(removed).toEqual([]);
    await app.pass({ seconds: 3 });
    expect([app.address(), removed]).toEqual(['/pages/index/index', ['sign.png']]);
  });

  it('with pictures is sent whole when its page is left meanwhile, and then gives their memory back', async () => {
    const app = await openApp('/pages/community/ask');
    await app.fill('问题标题', '这个字怎么读呢');
    await app.fill('详细描述', '见图');
    const removed: string[] = [];
    const { files } = app.phone.platform;
    files.chooseImages = async () => ({ paths: ['one.png', 'two.png'] });
    files.remove = async (path) => void removed.push(path);
    await tap(app, '添加图片');
    // Keeps the upload open while the page is left, so the rest of the sending has to happen
    // without its page.
    const release = app.network.hold('/common/upload');
    await tap(app, '发布');
    await app.pressBack();
    await tap(app, '放弃');
    // The files are still needed for the upload, so leaving must not remove them.
    expect(removed).toEqual([]);
    release();
    await app.settle();
    const { list } = app.server.house.helpBoard.list(app.learner.id, 0, '', { limit: 9, offset: 0 });
    // One question with both pictures has arrived, and only then were the two files given back.
    expect([list, removed]).toMatchObject([[{ images: { length: 2 } }], ['one.png', 'two.png']]);
  });

  it('that does not exist says so, and takes no answer', async () => {
    const app = await openApp('/pages/community/question-detail?id=404');
    expect([app.text(), app.controls('发送')]).toEqual([expect.stringContaining('问题不存在或已删除'), []]);
  });

  it('among the favourites is not skipped when its page fails', async () => {
    const app = await newApp();
    const { helpBoard } = app.server.house;
    // 21 favourites are more than the list reads at first, so scrolling to the end asks for
    // another page.
    for (let no = 1; no <= 21; no += 1) {
      helpBoard.toggleFavorite(app.learner.id, helpBoard.ask(app.learner.id, aQuestion({ title: `这是第${no}问` })));
    }
    await app.open('/pages/community/qa-favorites');
    // Set after the page has opened, so the first read succeeds and the failure hits the next one.
    app.network.fail('/qa/questionFavorites');
    await scrollToEnd(app);
    await tap(app, '重新加载');
    // The first question stands at the far end of the list. It shows up only if the retry asks for
    // the failed page again instead of going on to the one after it.
    expect(app.text()).toMatch(/这是第1问.*没有更多了/);
  });
});
