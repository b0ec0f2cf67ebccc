// @vitest-environment happy-dom
import { describe, expect, it, vi } from 'vitest';
import { offline, refuse, succeed } from '../../../platform/fake/fakePlatform';
import { newPhone, openPage, settle } from '../../testing/openPage';
import WordCommentsPage from './comments.vue';

const now = Date.parse('2026-12-01T04:00:00Z');
// Without fake timers this fixes the date alone; timers go on running, which the polling further
// down needs.
vi.setSystemTime(now);

/**
 * The author's id is 100 plus the comment's id, so a reply to comment 1 goes to user 101. The
 * creation time is in seconds and lies one hour back. What is passed in `more` comes last and wins
 * over these defaults.
 */
const comment = (id: number, more: object = {}) => ({
  id,
  user_id: 100 + id,
  nickname: `网友${id}`,
  content: `第${id}条`,
  createtime: now / 1000 - 3600,
  like_count: 2,
  is_liked: 0,
  can_delete: 0,
  parent_id: 0,
  reply_count: 0,
  replies: [],
  ...more,
});
const reply = (id: number, parent_id: number, more: object = {}) => comment(id, { parent_id, ...more });
/**
 * Both ends are included: range(31, 50) gives 20 ids.
 */
const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_one, at) => from + at);

/**
 * By default the total equals the length of the list, which means that everything is loaded. A
 * test that wants further pages passes a greater total.
 */
async function openComments(list: object[], total = list.length, query = '') {
  const phone = newPhone();
  phone.answer('/dict/entries/id/5', {
    entry: { headword: '勉強', kana: 'べんきょう' },
    pos_list: [{ id: 51, pos: '名词', jlpt_level: 5, pitch: '0' }],
    active_pos_id: 51,
    senses: [{ zh_gloss: '学习' }, { zh_gloss: '用功' }],
  });
  phone.answer('/comment/list', { list, total });
  const page = await openPage(phone, WordCommentsPage, `/pages/word/comments?id=5&word=%E5%8B%89%E5%BC%B7${query}`);
  const shownIds = () => page.state.comments.rows.map(({ id }) => id);
  return { phone, page, shownIds };
}

/** Answers an address when the test says so. */
function answerLater(phone: ReturnType<typeof newPhone>, path: string) {
  // Grows by one function for each request, in the order in which they were sent. An index exists
  // only once its request is out, and calling the functions in another order lets answers overtake
  // each other.
  const answers: ((data: object) => Promise<void>)[] = [];
  phone.answer(
    path,
    () =>
      new Promise((resolve) => {
        answers.push(async (data) => {
          // An object with a statusCode is already a finished response, such as a refusal, and
          // goes through unchanged; other data is wrapped as a success. Settling afterwards lets
          // the page take the answer before the test goes on.
          resolve('statusCode' in data ? (data as ReturnType<typeof refuse>) : succeed(data));
          await settle();
        });
      }),
  );
  return answers;
}

describe('the list', () => {
  it('says when there is nothing yet', async () => {
    const { page } = await openComments([]);
    expect(page.text()).toContain('还没有评论');
  });

  it('goes on page by page, and shows no comment twice when somebody wrote meanwhile', async () => {
    const { phone, page, shownIds } = await openComments(
      range(1, 20).map((id) => comment(id)),
      22,
    );
    // A comment written meanwhile pushes the others down by one, so the second page starts with 20
    // again. It must appear once, which gives the ids 1 to 22.
    phone.answer('/comment/list', { list: [20, 21, 22].map((id) => comment(id)), total: 23 });
    await page.state.loadData('next');
    expect(shownIds()).toEqual(range(1, 22));
    // Only 22 of the 23 can be reached, so comparing with the total would go on asking forever.
    // The empty page ends the list: the last call below sends nothing, and page 3 remains the last
    // one asked for.
    phone.answer('/comment/list', { list: [], total: 23 });
    await page.state.loadData('next');
    await page.state.loadData('next');
    expect(phone.asked('/comment/list').map(({ url }) => new URL(url).searchParams.get('page'))).toEqual([
      '1',
      '2',
      '3',
    ]);
  });

  it('shows the order that was chosen last', async () => {
    const { phone, page, shownIds } = await openComments([comment(1)]);
    const answers = answerLater(phone, '/comment/list');
    await page.tap('最热');
    await page.tap('最新');
    // The newer question is answered first and the older one after it. Comment 3 must stay, though
    // comment 2 arrives last.
    await answers[1]!({ list: [comment(3)], total: 1 });
    await answers[0]!({ list: [comment(2)], total: 1 });
    expect(shownIds()).toEqual([3]);
  });

  it('takes a like when the server has it', async () => {
    const { phone, page } = await openComments([comment(1)]);
    phone.answer('/comment/toggleLike', offline());
    await page.tap('点赞 2');
    expect(phone.toasts.at(-1)).toBe('操作失败');
    // The number comes from the server: 9, not the old 2 plus one. The last tap looks for the
    // button under that new label.
    phone.answer('/comment/toggleLike', { liked: true, like_count: 9 });
    await page.tap('点赞 2');
    await page.tap('点赞 9');
  });
});

describe('replies', () => {
  // Says that there are 30 replies but brings only the first two, as a preview.
  const thread = (more: object = {}) =>
    comment(1, { reply_count: 30, replies: [reply(31, 1, { is_official: 1 }), reply(32, 1)], ...more });

  it('take the place of the first few, and go on from there', async () => {
    const { phone, page } = await openComments([thread()]);
    expect(page.text()).toContain('官方回复：第31条');
    // This page contains 31 and 32 again. It replaces the preview rather than following it, and
    // with the next ten the ids run from 31 to 60 without repetition. That makes 30, the total, so
    // the button for more goes away.
    phone.answer('/comment/replies', { list: range(31, 50).map((id) => reply(id, 1)), total: 30 });
    await page.tap('查看全部 30 条回复');
    phone.answer('/comment/replies', { list: range(51, 60).map((id) => reply(id, 1)), total: 30 });
    await page.tap('加载更多回复');
    expect(page.state.comments.rows[0]!.replies.rows.map(({ id }) => id)).toEqual(range(31, 60));
    expect(page.text()).not.toContain('加载更多回复');
  });

  it('show the pictures that came with them', async () => {
    const { phone, page } = await openComments([
      comment(1, {
        images: ['/uploads/1.png'],
        reply_count: 1,
        replies: [reply(31, 1, { images: ['/uploads/2.png'] })],
      }),
    ]);
    // The selector starts at the list of replies because the comment has a picture with a label of
    // its own. The second picture must open, and the tap must not open the sheet for writing as
    // well.
    page.root()!.querySelector<HTMLElement>('ul [aria-label="查看第 1 张图片"]')!.click();
    expect(phone.previewed).toEqual([expect.stringMatching(/2\.png$/)]);
    expect(page.state.composing).toBe(false);
  });

  it('can be asked for again after a failure', async () => {
    const { phone, page } = await openComments([thread()]);
    phone.answer('/comment/replies', offline());
    await page.tap('查看全部 30 条回复');
    // The next tap goes to the error text itself, which serves as the retry button.
    phone.answer('/comment/replies', { list: [reply(40, 1)], total: 1 });
    await page.tap('回复加载失败，点击重试');
    expect(page.text()).toContain('第40条');
  });

  it('that arrive after the list was loaded anew are dropped, and can be asked for again', async () => {
    const { phone, page } = await openComments([thread(), ...range(2, 20).map((id) => comment(id))], 40);
    const [answers, pages] = [answerLater(phone, '/comment/replies'), answerLater(phone, '/comment/list')];
    await page.tap('查看全部 30 条回复');
    expect(page.text()).toContain('正在加载回复…');
    // Not awaited, because its answer is given only two lines below; waiting here would never end.
    void page.state.loadData('next');
    // The replies were asked for before the list began to load, so they are dropped even though
    // they arrive ahead of it. The last tap needs the button back: a thread left in its loading
    // state could not be opened again.
    await answers[0]!({ list: [reply(40, 1)], total: 1 });
    await pages[0]!({ list: [comment(21)], total: 21 });
    expect(page.text()).not.toContain('第40条');
    await page.tap('查看全部 30 条回复');
  });
});

describe('deleting', () => {
  const own = { can_delete: 1 };

  async function openOwn(list = [comment(1, own), comment(2)]) {
    const opened = await openComments(list);
    const answers = answerLater(opened.phone, '/comment/delete');
    return { ...opened, answers, asked: () => opened.phone.asked('/comment/delete').length };
  }

  it('is offered to who wrote the comment, and takes it off the list', async () => {
    const { phone, page, answers, shownIds } = await openOwn();
    // Two comments are shown, but only the learner's own may carry the button.
    expect(page.root()?.textContent?.match(/删除/g)).toHaveLength(1);
    await page.tap('删除');
    page.state.confirmDlgOk();
    await settle();
    expect(page.text()).toContain('删除中…');
    // Set before the deletion is answered, so that a list asked for afterwards no longer contains
    // comment 1.
    phone.answer('/comment/list', { list: [comment(2)], total: 1 });
    await answers[0]!({});
    expect(shownIds()).toEqual([2]);
    expect(phone.toasts).toEqual(['已删除']);
  });

  it('of a reply lowers the count of its comment at once', async () => {
    const { phone, page, answers } = await openOwn([
      comment(1, { reply_count: 9, replies: [reply(31, 1, own), reply(32, 1)] }),
    ]);
    // The list gets no answer in this test. The step from 9 to 8 replies must therefore come from
    // the page itself, not from loading again.
    answerLater(phone, '/comment/list');
    await page.tap('删除');
    page.state.confirmDlgOk();
    await settle();
    await answers[0]!({});
    expect(page.text()).not.toContain('第31条');
    expect(page.text()).toContain('查看全部 8 条回复');
  });

  it('that fails leaves everything as it was, replies on their way included', async () => {
    const { phone, page, answers, shownIds } = await openOwn([
      comment(1, { ...own, reply_count: 9, replies: [reply(31, 1)] }),
    ]);
    const replies = answerLater(phone, '/comment/replies');
    await page.tap('查看全部 9 条回复');
    await page.tap('删除');
    page.state.confirmDlgOk();
    await settle();
    // The deletion is refused while the replies are still on their way. Unlike a newly loaded
    // list, a failed deletion must not make them outdated, so they are shown when they arrive, and
    // the comment can be deleted again.
    await answers[0]!(refuse('busy'));
    expect(phone.toasts.at(-1)).toBe('删除失败，请重试');
    await replies[0]!({ list: [reply(40, 1)], total: 1 });
    expect(page.text()).toContain('第40条');
    expect(shownIds()).toEqual([1]);
    await page.tap('删除');
  });

  it('does nothing when somebody else has logged in before the answer', async () => {
    const { phone, page, asked } = await openOwn();
    await page.tap('删除');
    // The login changes between opening the question and confirming it. The deletion was meant
    // under the first login, so no request may go out and no toast appears.
    phone.platform.storage.set('token', 'token-2');
    page.state.confirmDlgOk();
    await settle();
    expect(asked()).toBe(0);
    expect(phone.toasts).toEqual([]);
  });

  it('says nothing more once the page has gone or another login came', async () => {
    const { phone, page, answers } = await openOwn();
    await page.tap('删除');
    page.state.confirmDlgOk();
    await settle();
    // The request is already sent when the login changes. Coming back to the foreground loads the
    // list for the new login, to whom comment 1 does not belong.
    phone.platform.storage.set('token', 'token-2');
    phone.answer('/comment/list', { list: [comment(1)], total: 1 });
    page.stack.setForeground(false);
    page.stack.setForeground(true);
    await settle();
    // The late answer belongs to the former login: no toast, and comment 1 stays in the list, now
    // without its delete button.
    await answers[0]!({});
    expect(phone.toasts).toEqual([]);
    expect(page.root()!.querySelector('ol')!.textContent).toContain('第1条');
    expect(page.root()!.querySelector('ol')!.textContent).not.toContain('删除');
  });
});

describe('writing', () => {
  async function openComposer(list: object[], button: string, query = '') {
    const opened = await openComments(list, list.length, query);
    const { page, phone } = opened;
    const field = () => page.root()!.querySelector('textarea');
    // The bodies of the requests sent so far, oldest first; an empty result means that nothing
    // went out.
    const sent = () => phone.asked('/comment/create').map(({ body }) => JSON.parse(body!) as Record<string, unknown>);
    // Setting the value alone goes unnoticed by Vue; the input event is what carries the text into
    // the page's state.
    const write = async (text: string) => {
      field()!.value = text;
      field()!.dispatchEvent(new Event('input'));
      await settle();
    };
    /** The page behind the sheet has a button of the same name. */
    const send = async () => {
      // Looks inside the dialog only. The attribute merely describes the button and does not stop
      // a click, so a tap that comes too early does reach the page, which has to refuse it itself.
      page.root()!.querySelector<HTMLElement>('[role="dialog"] [aria-disabled]')!.click();
      await settle();
    };
    /** It slides away first. */
    const closed = () => expect.poll(field).toBeNull();
    await page.tap(button);
    return { ...opened, field, sent, write, send, closed };
  }

  it('puts a new comment on top', async () => {
    const { phone, page, shownIds, ...composer } = await openComposer([comment(1)], '写下你的评论...', '&hint=example');
    phone.answer('/comment/create', ({ json }) => succeed({ comment: comment(2, { content: json['content'] }) }));
    expect(composer.field()!.placeholder).toContain('例句');
    // Blank text must not be sent: the list of requests below holds only the second attempt.
    await composer.write('  ');
    await composer.send();
    // The outer spaces are removed when sending, not while typing. The space before the flower
    // therefore stays inside the text, while the leading one is gone.
    await composer.write(' 毎日勉強する ');
    await page.tap('表情');
    await page.tap('🌸');
    await composer.send();
    expect(composer.sent()).toEqual([
      { entry_id: 5, content: '毎日勉強する 🌸', images: '', parent_id: 0, reply_to_user_id: 0 },
    ]);
    expect(shownIds()).toEqual([2, 1]);
    expect(phone.toasts).toEqual(['已发布']);
    await composer.closed();
  });

  it('keeps what was typed until it is published', async () => {
    const { phone, page, ...composer } = await openComposer([comment(1)], '回复');
    // The server's own words are shown as the toast, and the sheet stays open with the text.
    // Closing asks first, and going on with the editing must bring back the same text.
    phone.answer('/comment/create', refuse('评论太长了，请删减后再发布'));
    await composer.write('长长的回复');
    await composer.send();
    expect(phone.toasts.at(-1)).toBe('评论太长了，请删减后再发布');
    await page.tap('关闭');
    await page.tap('继续编辑');
    expect(composer.field()!.value).toBe('长长的回复');

    phone.answer('/comment/create', { comment: reply(9, 1) });
    await composer.send();
    // The second request, after the refused one. It must still name comment 1 and its author 101,
    // so a failure may not lose whom the reply was for.
    expect(composer.sent()[1]).toMatchObject({ parent_id: 1, reply_to_user_id: 101 });
    expect(page.state.comments.rows[0]!.replies).toMatchObject({ rows: [{ id: 9 }], total: 1 });
  });

  it('leaves a sheet alone that was opened while the last comment was still on its way', async () => {
    const { phone, page, shownIds, ...composer } = await openComposer([comment(1)], '写下你的评论...');
    const answers = answerLater(phone, '/comment/create');
    await composer.write('第一条');
    await composer.send();
    await page.tap('关闭');
    await page.tap('放弃');
    await composer.closed();
    await page.tap('回复');
    await composer.write('第二条');
    // The answer to the first comment arrives while a reply is being typed. It may put its comment
    // on top but must neither close the sheet nor clear the text, both of which belong to the
    // reply.
    await answers[0]!({ comment: comment(2) });
    expect(shownIds()).toEqual([2, 1]);
    expect(page.state.composing).toBe(true);
    expect(composer.field()!.value).toBe('第二条');
  });

  it('keeps nobody waiting for pictures who has gone back', async () => {
    const { phone, page, closed } = await openComposer([], '写下你的评论...');
    phone.platform.files.chooseImages = async () => ({ paths: ['a.png'] });
    // This upload never finishes, so the loading sign can only vanish because closing the sheet
    // gives up waiting.
    phone.answer('/common/upload', () => new Promise(() => {}));
    await page.tap('添加图片');
    expect(phone.loading).toBe('上传中…');
    await page.tap('关闭');
    await closed();
    expect(phone.loading).toBeNull();
  });

  it('sends pictures alone, those that could be uploaded', async () => {
    const { phone, page, ...composer } = await openComposer([], '写下你的评论...');
    const rooms: (number | undefined)[] = [];
    // Records how many pictures the page allows and hands over no more than that. First 3 are
    // allowed and one of them fails, so there is room for 1 afterwards; the third tap ends in a
    // toast and does not open the picker.
    phone.platform.files.chooseImages = async ({ count } = {}) => {
      rooms.push(count);
      return { paths: ['a.png', 'broken.png', 'b.png'].slice(0, count) };
    };
    phone.answer('/common/upload', () => {
      // A tap that is too early: this one would be missing.
      void composer.send();
      return phone.uploads.at(-1)!.filePath === 'broken.png'
        ? refuse('图片格式不支持')
        : succeed({ url: `/uploads/${phone.uploads.length}.png` });
    });
    phone.answer('/comment/create', { comment: comment(2) });
    await page.tap('添加图片');
    await expect.poll(() => phone.loading).toBeNull();
    await page.tap('添加图片');
    await expect.poll(() => phone.loading).toBeNull();
    await page.tap('添加图片');
    expect(rooms).toEqual([3, 1]);
    expect(phone.toasts).toEqual(['图片格式不支持', '最多 3 张图片']);
    await composer.send();
    expect(composer.sent()[0]).toMatchObject({ content: '', images: '/uploads/1.png,/uploads/3.png,/uploads/4.png' });
  });
});
