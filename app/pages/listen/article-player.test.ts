// @vitest-environment happy-dom
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { businessDay } from '../../../server/clock';
import { offline } from '../../../platform/fake/fakePlatform';
import type { TestApp } from '../../testing/openApp';
import { beginTake, CLIP_S, drag, endTake, listeningPhone } from './testing';

/**
 * The first has one file for the whole article, the second such a file and a separate one for
 * sentence 7, the third files of single sentences, and the last no recording, so it is read aloud.
 */
const [WHOLE, MIXED, FILES, SPEECH] = ['わたしの朝', 'パン屋のアルバイト', 'おにぎりを作りましょう', '雨の日曜日'];

/**
 * The loop mode is stored before the page opens, because the page takes it up from there. The
 * title 100% is not valid percent encoding, so decoding it without a guard would throw.
 */
async function openArticle(title: string, loopMode?: string) {
  const phone = await listeningPhone();
  const { app, heard } = phone;
  const { id, lines, sound, duration_ms } = phone.titled(title);
  if (loopMode) app.storage.set(`article_follow_loop_v1_u${app.learner.id}_article_${id}`, loopMode);
  await app.open(`/pages/listen/article-player?id=${id}&title=100%`);
  /** The source and the number of each sentence at which sound began. */
  const begun = () =>
    heard.map(({ src, from }) => {
      // A start in the shared file is traced to the last sentence that begins no later, with 1 ms
      // allowed for rounding. Numbers count from 1, as on the buttons.
      if (sound && src.endsWith(sound))
        return `real ${lines.findLastIndex((line) => line.start_ms <= from * 1000 + 1) + 1}`;
      const own = lines.findIndex((line) => line.sound && src.endsWith(line.sound));
      // A source that belongs to no sentence comes out as tts 0, because findIndex then gives −1.
      return own >= 0
        ? `file ${own + 1}`
        : `tts ${lines.findIndex(({ jp }) => src.endsWith(encodeURIComponent(jp))) + 1}`;
    });
  return { ...phone, lines, begun, seconds: duration_ms / 1000 };
}

/**
 * Ids count from 0: sent-2 is the sentence that the buttons call 3.
 */
const current = (app: TestApp) => app.root().querySelector('li[aria-current]')?.id;
const isFolded = (app: TestApp) => app.controls('点击展开完整播放器').length > 0;

describe('an article', () => {
  // The file of the whole runs on from sentence 9 into 10 without a new start, so only real 9 is
  // noted for it. Single files and speech start afresh with each sentence.
  it.each([
    [WHOLE, 'none', ['real 9'], []],
    [WHOLE, 'list', ['real 9', 'real 1'], []],
    [WHOLE, 'single', ['real 9', 'real 9', 'real 9'], []],
    [FILES, 'none', ['file 9', 'file 10'], []],
    [FILES, 'single', ['file 9', 'file 9', 'file 9'], []],
    [SPEECH, 'list', ['tts 9', 'tts 10', 'tts 1'], ['暂无整篇原音，已切换逐句朗读']],
  ])('%s goes on from its ninth sentence in loop mode %s', async (title, mode, order, toasts) => {
    const { app, begun } = await openArticle(title, mode);
    await app.tap('播放第 9 句');
    await app.pass({ seconds: 14 });
    expect(begun().slice(0, 3)).toEqual(order);
    expect(app.phone.toasts).toEqual(toasts);
    expect(app.text().includes('暂无原音 · 逐句朗读')).toBe(title === SPEECH);
    // A loop that is still playing has folded the player away, while one that came to its end
    // shows it in full.
    expect(isFolded(app)).toBe(mode !== 'none');
  });

  it.each([
    [WHOLE, 'real 1'],
    [SPEECH, 'tts 1'],
  ])('%s begins anew after its end, and for a take of the whole', async (title, first) => {
    const { app, begun, lines } = await openArticle(title);
    await app.tap(`播放第 ${lines.length} 句`);
    await app.pass({ seconds: 15 });
    await app.tap('播放');
    await app.pass({ seconds: 1 });
    expect(begun()).toEqual([expect.stringMatching(` ${lines.length}$`), first]);

    await app.tap('播放第 8 句');
    await app.pass({ seconds: 1 });
    await app.tap('暂停');
    // A take of the whole has to begin with the first sentence, so the pause in sentence 8 is not
    // resumed.
    await beginTake(app, '录制整篇');
    await app.tap('播放');
    await app.pass({ seconds: 1 });
    expect([begun().at(-1), current(app)]).toEqual([first, 'sent-0']);
  });

  it('leaves its file for a sentence that has its own, and comes back', async () => {
    const { app, begun } = await openArticle(MIXED);
    await app.tap('播放第 6 句');
    await app.pass({ seconds: 12 });
    // Sentence 8 is noted because the return to the shared file is a new start at that place.
    expect(begun()).toEqual(['real 6', 'file 7', 'real 8']);
  });

  it('plays a sentence drawn by chance to its end, also one that comes later', async () => {
    const { app, begun, heard, lines } = await openArticle(WHOLE, 'random');
    // With chance held at 0.4 the draw goes from 1 to 5 to 9, all in one file. Sentence 5 must be
    // heard to within 30 ms of its end before the next jump.
    const chance = vi.spyOn(Math, 'random').mockReturnValue(0.4);
    onTestFinished(() => chance.mockRestore());
    await app.tap('播放');
    await app.pass({ seconds: 14 });
    expect(begun().slice(0, 3)).toEqual(['real 1', 'real 5', 'real 9']);
    expect(heard[1]!.to * 1000).toBeGreaterThan(lines[4]!.end_ms - 30);
  });

  it('marks the sentence and the word that are heard', async () => {
    const { app, lines } = await openArticle(WHOLE);
    await app.tap('播放');
    await app.pass({ seconds: lines[2]!.start_ms / 1000 + 0.4 });
    expect(current(app)).toBe('sent-2');
    expect(app.root().querySelector('button[aria-current]')!.getAttribute('aria-label')).toBe('朝ご飯');
  });

  it.each([WHOLE, SPEECH])('%s goes on where the bar was set during a pause', async (title) => {
    const { app, heard, lines, seconds } = await openArticle(title);
    await app.tap('播放');
    await app.pass({ seconds: 0.5 });
    await app.tap('暂停');
    // Dividing the sum of both ends by 2000 gives the middle in seconds. The bar runs to the
    // length rounded up to a full second and is dragged as if 100 wide, so the target is a
    // percentage.
    const middle = (lines[2]!.start_ms + lines[2]!.end_ms) / 2000;
    await drag(app, '[role=slider]', [90, 0], [(middle / Math.ceil(seconds)) * 100, 0]);
    await app.pass({ seconds: 1 });
    // Moving the bar during a pause changes the current sentence but starts no sound.
    expect([current(app), heard.length]).toEqual(['sent-2', 1]);
    await app.tap('播放');
    await app.pass({ seconds: 0.5 });
    // The shared file is entered at the middle of the article's sentence, a spoken clip at half
    // its own length. A precision of 0 accepts less than half a second of difference.
    expect(heard[1]!.from).toBeCloseTo(title === WHOLE ? middle : CLIP_S / 2, 0);
  });

  it('is read sentence by sentence once its file has failed twice', async () => {
    const { app, broken, begun } = await openArticle(WHOLE);
    // Two failed starts of the file lead to speech from sentence 3. Speech is broken only once
    // that clip is playing, so the third message comes from a later clip. Sounds that fail do not
    // begin and are missing from the order.
    broken.push('/listen/media/');
    await app.tap('播放第 3 句');
    await app.pass({ seconds: 1 });
    await app.tap('播放');
    await app.pass({ seconds: 1 });
    broken.push('/speech/');
    await app.pass({ seconds: 3 });
    expect(begun()).toEqual(['tts 3']);
    expect(app.phone.toasts).toEqual([
      '原音加载失败，点击播放重试',
      '原音连续加载失败，已切换逐句朗读',
      '逐句朗读加载失败，点击播放重试',
    ]);
    expect(isFolded(app)).toBe(false);
  });

  it('stops when nothing in its loop can be heard', async () => {
    const { app } = await listeningPhone();
    // No sentence has any text to read, so a search for the next one that did not give up would
    // turn for ever in a loop. Each tap below names the mode it leaves.
    app.phone.answer('/listen/articleDetail', { article: {}, sentences: [{ jp: ' ' }, {}] });
    await app.open('/pages/listen/article-player?id=1');
    for (const mode of ['不循环', '列表循环', '单句循环']) {
      await app.tap(`播放模式：${mode}`);
      await app.tap('播放');
      expect(app.controls('暂停')).toEqual([]);
    }
  });
});

it('plays and counts on under the settings, and takes all of them over on return', async () => {
  const { app, heard } = await openArticle(WHOLE, 'list');
  const heardMs = () => {
    const { studyEvents, clock } = app.server.house;
    return studyEvents.sum(app.learner.id, 'listened', businessDay(clock));
  };
  await app.tap(/^倍速/);
  await app.tap(/^字幕/);
  await app.tap('隐藏中文');
  await app.tap('播放');
  await app.tap('跟读设置');
  await app.tap('特大');
  await app.pass({ seconds: 50 });
  const stretches = heard.length;
  await app.pressBack();
  await app.pass({ seconds: 1 });
  // Coming back must not restart the sound, which would add a stretch. The speed and the hidden
  // lines chosen on the player, however, give way to the stored settings.
  expect(heard).toHaveLength(stretches);
  expect(app.text()).not.toContain('1.25x');
  expect(app.root().querySelector<HTMLElement>('li p')!.className).not.toContain('invisible');
  await app.open('/pages/listen/index');
  expect(heardMs()).toBeGreaterThan(49_000);
});

it('folds into a mini player, which is dragged within the screen', async () => {
  const { app } = await openArticle(WHOLE);
  const mini = '[aria-label=迷你播放器]';
  const place = () => app.root().querySelector<HTMLElement>(mini)!.style.transform;
  await app.tap('播放');
  await app.pass({ seconds: 0.9 });
  await drag(app, mini, [200, 800], [196, 797]);
  expect(place()).toBe('translate(190px, 776px)');
  await app.tap('暂停原音');

  // Sideways 190 − 100 = 90 is allowed, but 776 − 800 would be −24, so the top edge holds it at
  // 92.
  await drag(app, mini, [200, 800], [100, 0]);
  // A tap right after a drag counts as part of it and opens nothing: the mini player is still in
  // its place, and the same tap works 0.35 seconds later.
  await app.tap('点击展开完整播放器');
  expect(place()).toBe('translate(90px, 92px)');
  await app.pass({ seconds: 0.35 });
  await app.tap('已暂停，点击展开完整播放器');
  // Once opened, the player folds again after 5 seconds, at the place it was dragged to.
  await app.pass({ seconds: 4.9 });
  expect(isFolded(app)).toBe(false);
  await app.pass({ seconds: 0.1 });
  expect(place()).toBe('translate(90px, 92px)');
});

it('keeps takes of sentences and of the whole apart, one at a time, and they count in the history', async () => {
  const { app, heard } = await openArticle(WHOLE);
  await app.tap('播放');
  await beginTake(app, '录本句');
  // Both taps are refused while the sentence is being recorded. The article plays on at a volume
  // of 0.7, and the take may last a minute, against ten for the whole.
  await app.tap('播放第 4 句');
  await app.tap('录制整篇');
  await app.pass({ seconds: 6 });
  expect([current(app), heard[0]!.volume, app.phone.recorder.take?.durationMs]).toEqual(['sent-1', 0.7, 60_000]);
  await endTake(app, '停止本句录音', 'temp:sentence');

  await beginTake(app, '录制整篇');
  expect(app.phone.recorder.take?.durationMs).toBe(600_000);
  await app.tap('播放第 1 句录音');
  await app.tap('停止整篇');
  await app.tap('录音保存中');
  // The recorder reports its end late, which leaves a time in which the take is still being saved.
  // The 7500 ms are shown as 00:08.
  app.phone.recorder.fire('stop', { tempFilePath: 'temp:whole', durationMs: 7500 });
  await app.settle();
  expect(app.phone.toasts).toEqual([
    ...['请先结束当前单句录音', '请先结束当前录音', '录音已保存'],
    ...['请先结束当前录音', '录音正在保存，请稍候', '录音已保存'],
  ]);
  expect(app.text()).toContain('已录制 00:08，可回放或重录');
  await app.tap('播放第 1 句录音');
  await app.pass({ seconds: 1 });
  await app.tap('播放整篇录音');
  await app.pass({ seconds: 1 });
  expect(heard.slice(1).map(({ src }) => src)).toEqual(['temp:sentence', 'temp:whole']);

  await app.pressBack();
  expect(app.text()).toContain('本页的录音不会保留');
  await app.open('/pages/listen/index');
  expect(app.text()).toMatch(/わたしの朝 ?文章跟读 ?进度 1\/10 句/);
  // Leaving the page must destroy its sounds, those of the takes included.
  expect(app.phone.sounds.filter(({ destroyed }) => !destroyed)).toEqual([]);
});

it('shows its key words in a sheet, which leads to their page', async () => {
  const { app, heard } = await openArticle(WHOLE);
  const head = '[aria-label=生词本] header';
  await app.tap('打开生词本');
  await app.tap('播放 毎朝');
  await app.pass({ seconds: 1 });
  // The reading is sent to be spoken, not the written form 毎朝.
  expect(decodeURIComponent(heard[0]!.src)).toContain('text=まいあさ&entry_id=');
  // Neither 50 up nor 100 down leads to the words' page, while the 70 up that follows does.
  for (const way of [-50, 100]) await drag(app, head, [0, 400], [0, 400 + way]);
  expect(app.text()).toContain('共 10 个词汇');

  await drag(app, head, [0, 400], [0, 330]);
  expect(app.text()).toMatch(/わたしの朝 ?初级 ?共 10 个生词.*卵 ?\[たまご\] ?tamago ?名词/);
  await app.tap(/^卵/);
  expect(app.root().querySelector('[role=dialog]')!.textContent).toContain('蛋');
  expect(app.controls('加入生词本')).toEqual([]);
});

it('asks before it is left, by the arrow and by the phone’s own way back', async () => {
  const { app } = await openArticle(WHOLE);
  await app.tap(/^毎朝$/);
  // The first step back closes what the tap on the word opened, and only the next one asks about
  // leaving.
  await app.pressBack();
  expect(app.text()).not.toContain('确认返回');
  await app.pressBack();
  await app.tap('继续学习');
  await app.pass({ seconds: 1 });
  expect(app.address()).toContain('article-player');
  await app.tap('返回');
  expect(app.text()).toContain('是否返回当前功能主界面？');
  // The question has a button with the same label as the arrow, and this tap confirms it.
  await app.tap('返回');
  expect(app.address()).toBe('/pages/index/index');
});

it('offers a way on when it could not be loaded, and says so without an id', async () => {
  const { app } = await listeningPhone();
  await app.open('/pages/listen/article-player?title=%');
  for (const button of ['播放', '录制整篇']) await app.tap(button);
  expect([app.text().includes('暂无内容'), app.phone.toasts]).toEqual([true, ['暂无可朗读内容', '暂无可跟读内容']]);
  app.network.fail('/listen/articleDetail', 'request-lost');
  await app.open('/pages/listen/article-player?id=1');
  // The words are not requested while the article is missing, so the sheet shows -- for their
  // number. Its reload button fetches both.
  expect(app.phone.asked('/listen/articleVocab')).toEqual([]);
  const words = () => app.root().querySelector('[aria-label=生词本]')!.textContent;
  await app.tap('打开生词本');
  expect(words()).toContain('共 -- 个词汇');
  await app.tap('重新加载');
  expect(words()).toMatch(/共 \d+ 个词汇/);
  expect(current(app)).toBe('sent-0');
});

describe('sharing', () => {
  const SHORT = 'https://varnelo.example/listen-share.html?code=0123456789abcdef';

  it.each([
    ['on a local install the web base', undefined, 'https://varnelo.example/', '扫码打开分享页面'],
    ['on a public host the short link', { short_url: SHORT }, SHORT, '链接30天有效'],
    ['without a server the web base', offline(), 'https://varnelo.example/', '分享链接生成失败，请稍后重试'],
  ])('gives %s', async (_case, answer, link, note) => {
    const { app } = await openArticle(WHOLE);
    // Without a prepared answer the request goes to the test server, which yields no short link
    // here.
    if (answer) app.phone.answer('/listen/shareCreate', answer);
    await app.tap('分享文章');
    await app.tap('复制跟读分享链接');
    expect([app.phone.clipboard, app.phone.toasts.at(-1)]).toEqual([link, '分享链接已复制']);
    expect(app.text()).toContain(note);
    expect(app.controls('保存海报')).toHaveLength(note.includes('失败') ? 0 : 1);
  });

  it('makes no poster without the learner’s profile, and tries again at the next opening', async () => {
    const { app } = await openArticle(WHOLE);
    // Only the profile requests fail, so the link can still be made while the poster cannot.
    app.network.faultOf = (path) => (path.includes('/user/') ? 'request-lost' : undefined);
    await app.tap('分享文章');
    expect(app.text()).toMatch(/资料暂不可用，分享时将重试.*用户资料暂不可用，请稍后重试/);
    app.network.faultOf = () => undefined;
    await app.pressBack();
    await app.tap('分享文章');
    expect(app.text()).toContain('Varnelo · 影子跟读');
  });
});
