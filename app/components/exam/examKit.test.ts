// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type Component, createApp, h, nextTick, reactive } from 'vue';
import type { FakePhone } from '../../../platform/fake/fakePlatform';
import { installGlobals } from '../../globals';
import { controlsNamed, textOn } from '../../testing/mountPages';
import { newPhone, settle } from '../../testing/openPage';
import { normalizeQuestionExplanation } from '../../utils/exam/explanation/questionExplanation';
import { illustrationUrl, validateIllustrations } from '../../utils/exam/questions/illustrations';
import ExamFooterBar from './answering/ExamFooterBar.vue';
import ExamHandwriteOverlay from './answering/ExamHandwriteOverlay.vue';
import ExamHeaderActions from './answering/ExamHeaderActions.vue';
import ExamReadingFontControl from './answering/ExamReadingFontControl.vue';
import ResizableOptionDrawer from './answering/ResizableOptionDrawer.vue';
import YearPicker from './filters/YearPicker.vue';
import ExamIllustrations from './question/ExamIllustrations.vue';
import ExamQuestionExplanationSections from './question/ExamQuestionExplanationSections.vue';
import ExamRichText from './question/ExamRichText.vue';

let phone: FakePhone;

// A new phone for each test keeps its toasts, previews and picker answers apart. The clock stands
// in June 2026, on which the range of years in the last test depends.
beforeEach(() => {
  phone = newPhone();
  vi.useFakeTimers({ now: new Date(2026, 5, 1) });
});
afterEach(() => void vi.useRealTimers());

/** `heard` lists what the component emitted, as `[event, payload]`. */
function show(component: Component, given: Record<string, unknown> = {}, events: string[] = []) {
  // Read anew on every render, so `change` reaches the mounted component.
  const props = reactive(given);
  const heard: unknown[][] = [];
  // An event named Next is listened to as `onNext`; its payload follows the name in the entry.
  const listeners = events.map((event) => [`on${event}`, (...payload: unknown[]) => heard.push([event, ...payload])]);
  const root = document.body.appendChild(document.createElement('div'));
  const app = createApp({ render: () => h(component, { ...props, ...Object.fromEntries(listeners) }) });
  installGlobals(app);
  app.mount(root);
  const fire = async (target: string, event: Event) => {
    // Vue does not hear an event of the millisecond in which its listener was attached.
    vi.advanceTimersByTime(1);
    // Takes the first element that matches and throws where there is none, so a wrong selector
    // cannot pass unnoticed.
    root.querySelector(target)!.dispatchEvent(event);
    await settle();
  };
  return {
    root,
    // Props that are not named keep their value.
    change(changed: object) {
      Object.assign(props, changed);
      return nextTick();
    },
    heard,
    fire,
    text: () => textOn(root),
    async tap(name: string) {
      controlsNamed(root, name)[0]!.click();
      await settle();
    },
    // `buttons: 1` says that the pointer is pressed. A second finger is simulated by another
    // `pointerId`.
    touch: (target: string, type: string, clientY: number, pointerId = 1) =>
      fire(target, new PointerEvent(`pointer${type}`, { clientY, pointerId, buttons: 1, bubbles: true })),
  };
}

describe('a text of a paper', () => {
  // Each row gives the props, the text to be read and the number of paragraphs. Markup without any
  // text gives way to `text`, and tags inside plain `text` stay visible as signs. U+2060 holds a
  // blank together at the end of a line, while U+200B allows a break between words. A table that
  // cannot be shown yields a message, not the plain text.
  it.each([
    [{ html: '<p> </p>', text: 'A' }, 'A', 0],
    [{ html: '一<br>二<img src=x onerror=run()>', text: 'A', passage: true }, '一二', 2],
    [{ text: '一\r\n\r\n<b>二</b>', passage: true }, '一<b>二</b>', 2],
    [{ text: '＿＿、＿★＿' }, '＿\u2060＿、＿\u2060★\u2060＿', 0],
    [{ html: '<p>＿＿です</p>' }, '＿\u2060＿です', 1],
    [
      { html: '山に　のぼり、<b>店</b>で　たべた。「はい。」（　　）' },
      '山に \u200bのぼり、\u200b店で \u200bたべた。\u200b「はい。」（ ）',
      0,
    ],
    [{ html: '<table><td>1</td></table>', text: 'A' }, '原卷注音或表格格式未通过校验，无法显示此题原排版。', 1],
  ])('%j reads %s', (props, text, paragraphs) => {
    // No row may produce an image, whatever its markup asks for.
    const { root } = show(ExamRichText, props);
    expect([textOn(root), root.querySelectorAll('p').length, root.querySelector('img')]).toEqual([
      text,
      paragraphs,
      null,
    ]);
  });
});

describe('the pictures of a question', () => {
  const path = `/uploads/exam/illustrations/20260701/${'a'.repeat(32)}.png`;
  const picture = { attachmentId: 1, url: path, width: 800, height: 600, filename: 'a.png' };
  // Differs from the first in id and address, so the pair is valid until a test changes something.
  const other = { ...picture, attachmentId: 2, url: path.replace('.png', '.jpg') };

  // A bare path is completed with the origin of the API, not with its `/api` path. A full address
  // must match host, port and path: a query, port 444, a store address without its prefix, an
  // unlisted host or an svg file each give an empty string.
  it.each([
    [path, `https://api.test${path}`],
    [`https://api.test${path}`, `https://api.test${path}`],
    [`https://store.test/zezi${path}`, `https://store.test/zezi${path}`],
    [`https://api.test${path}?x=1`, ''],
    [`https://api.test:444${path}`, ''],
    [`https://store.test${path}`, ''],
    [`https://other.test/zezi${path}`, ''],
    [path.replace('png', 'svg'), ''],
  ])('at %s are loaded from %j', (url, loaded) =>
    expect(illustrationUrl(url, 'https://api.test/api', ['https://store.test'])).toBe(loaded),
  );

  // The first two changes repeat the id or the address of the first picture. One bad picture makes
  // the whole result null, so the valid one is not shown alone.
  it.each([{ attachmentId: 1 }, { url: path }, { width: 12000, height: 3500 }, { filename: 'a\nb' }])(
    'are all withheld when the second has %j',
    (change) => expect(validateIllustrations([picture, { ...other, ...change }])).toBeNull(),
  );

  it('are enlarged once loaded, and each is tried again by itself', async () => {
    const { fire, tap, text, change } = show(ExamIllustrations, { illustrations: [picture, other], questionKey: 1 });
    await fire('img', new Event('error'));
    // The first picture has given way to its error message, so the first `img` is now the second
    // picture.
    await fire('img', new Event('load'));
    expect(text()).toMatch(/配图加载失败.*点击图片放大查看/);
    await tap('重新加载配图 1');
    await tap('放大查看题目配图 1');
    // The first picture was asked for again but has not loaded, so tapping it opens nothing.
    expect(phone.previewed).toEqual([]);

    // From here on the preview fails, which the learner has to be told.
    phone.platform.ui.previewImages = () => Promise.reject(new Error('previewImage:fail'));
    await tap('放大查看题目配图 2');
    expect(phone.toasts).toEqual(['图片预览失败，请重试']);
    // Another question starts anew: what was loaded for the one before no longer counts.
    await change({ questionKey: 2 });
    expect(text()).not.toContain('点击图片放大查看');
  });
});

it('masks the lines of a transcript one by one and all at once, and says what it could not verify', async () => {
  const sentences = [{ jp_text: 'はい。' }, { jp_text: 'いいえ。' }];
  const identity = { session_id: 1, question_item_id: 1, paper_id: 1, question_no: 1, source: 'jlpt', locked: false };
  const answer = {
    original_option_label_status: 'invalid',
    source_analysis_status: 'invalid',
    analysis: '解析文',
    correct_answer: 'A',
  };
  // The second argument names the question that was asked for; its ids are strings, while those in
  // the data are numbers.
  const detail = normalizeQuestionExplanation(
    { ...identity, passage: { text: 'はい。いいえ。', sentences }, answer },
    { sessionId: '1', itemId: '1', paperId: '1', questionNo: 1 },
  );
  const { root, tap, text } = show(ExamQuestionExplanationSections, { detail, transcriptControls: true });
  // A masked line stays in the document and is marked as hidden for assistive technology, which is
  // what this looks for.
  const masked = () => [...root.querySelectorAll('[lang="ja"][aria-hidden="true"]')].map(textOn);
  await tap('隐藏全部听力原文');
  await tap('显示第 1 句听力原文');
  expect(masked()).toEqual(['いいえ。']);
  await tap('显示全部听力原文');
  expect(masked()).toEqual([]);
  expect(text()).toMatch(/正确答案：暂未提供 ?原卷选项编号暂无法显示，待核对原资料解析暂无法显示，待核对$/);
});

// Moving on blocks moving back until 350 ms have passed, while collecting is never held up. In the
// header, handing in blocks the feedback and a second handing in, but not the answer.
it('takes one of two quick taps that move or open something, and every tap that does not', async () => {
  const footer = show(ExamFooterBar, {}, ['Next', 'Prev', 'Collect']);
  for (const name of ['下一题', '上一题', '收藏', '收藏']) await footer.tap(name);
  // The fake clock has to be moved by hand, or the last tap would be dropped as well.
  vi.advanceTimersByTime(350);
  await footer.tap('上一题');
  expect(footer.heard.flat()).toEqual(['Next', 'Collect', 'Collect', 'Prev']);

  const header = show(ExamHeaderActions, { special: true }, ['Submit', 'Answer']);
  for (const name of ['交卷', '反馈', '交卷', '答案']) await header.tap(name);
  expect([header.heard.flat(), header.text().includes('题目反馈')]).toEqual([['Submit', 'Answer'], false]);
});

describe('the option drawer', () => {
  const open = () => {
    // Has to be set before the drawer is mounted, as its heights depend on that of the window.
    phone.systemInfo.windowHeight = 800;
    const drawer = show(ResizableOptionDrawer, {}, ['Settled']);
    const height = () => drawer.root.querySelector('section')!.style.height;
    // `detail: 1` marks a click made by a pointer; one from the keyboard has 0.
    const click = () => drawer.fire('button', new MouseEvent('click', { detail: 1 }));
    return { ...drawer, height, click };
  };

  // Moving up by 10 is a drag and settles at 330, and the click after it is ignored. Moving by 5
  // is still a tap, so the next click collapses the drawer to 180 and the one after it expands it
  // to 460.
  it('follows a finger, takes the click that ends a drag for none, and toggles on a tap', async () => {
    const { touch, click, heard } = open();
    for (const [type, y] of [
      ['down', 500],
      ['move', 490],
      ['up', 490],
    ] as const)
      await touch('button', type, y);
    await click();
    for (const [type, y] of [
      ['down', 500],
      ['move', 495],
      ['up', 495],
    ] as const)
      await touch('button', type, y);
    await click();
    await click();
    expect(heard.map(([, settled]) => settled)).toEqual([
      { height: 330, state: 'custom', reason: 'drag' },
      { height: 180, state: 'collapsed', reason: 'tap' },
      { height: 460, state: 'expanded', reason: 'tap' },
    ]);
  });

  // Dragging up by 500 stops at 460. The second finger settles the drawer there with the reason
  // 'cancel', without waiting for the first to be lifted. In a window of 500 the height has to
  // come down to 290.
  it('stays within its bounds, lets go at a second finger, and shrinks with the window', async () => {
    const { touch, heard, height } = open();
    await touch('button', 'down', 500);
    await touch('button', 'move', 0);
    await touch('button', 'down', 300, 2);
    expect(heard).toEqual([['Settled', { height: 460, state: 'expanded', reason: 'cancel' }]]);
    phone.signals.emit('resize', { windowWidth: 390, windowHeight: 500 });
    await nextTick();
    expect(height()).toBe('290px');
  });
});

// The eraser passes over the same place as the pen, so its dot removes the only mark. Closing and
// opening the sheet keeps the next one; a new `questionKey` drops it.
it('forgets what was scribbled when the question changes, not when the sheet is closed', async () => {
  const { touch, tap, text, change } = show(ExamHandwriteOverlay, { open: true, questionKey: 1 });
  // The notice that nothing is saved appears only with marks on the sheet, so it serves as their
  // sign.
  const hasMarks = () => text().includes('不保存到作答数据');
  // A press and a release at one point, without any move, are enough to leave a mark.
  const dot = async () => {
    for (const type of ['down', 'up']) await touch('canvas', type, 100);
  };
  await dot();
  await tap('橡皮');
  await dot();
  expect(hasMarks()).toBe(false);
  await tap('笔');
  await dot();
  for (const open of [false, true]) await change({ open });
  expect(hasMarks()).toBe(true);
  await change({ questionKey: 2 });
  expect(hasMarks()).toBe(false);
});

// The first tap opens the control. At 1.6 enlarging emits nothing, shrinking gives 1.4, and the
// reset gives 1.
it('steps through the sizes of text, and no further than the last', async () => {
  const { tap, heard } = show(ExamReadingFontControl, { scale: 1.6 }, ['Change']);
  for (const name of ['字号', '放大字号', '缩小字号', '恢复默认']) await tap(name);
  expect(heard.map(([, scale]) => scale)).toEqual([1.4, 1]);
});

// The years hold a word, a year before 1978, a number in a string and a duplicate, none of which
// may upset the wheel.
it('takes a year from the wheel or the keyboard, if there can be papers of it', async () => {
  const picker = show(YearPicker, { value: '0', allValue: 0, years: [2019, 'x', 1970, '2024', 2019] }, ['Change']);
  // Setting the value alone is not noticed, so the input event has to follow before the button
  // confirms it.
  const enter = async (text: string) => {
    picker.root.querySelector('input')!.value = text;
    await picker.fire('input', new Event('input'));
    await picker.tap('确认输入年份');
  };
  // The answer is queued before the wheel opens; index 2 is the year 2019.
  phone.pickerAnswers.push(['2']);
  await picker.tap('滑动选择年份');
  // One year beyond the clock of 2026 is the latest allowed, so 2028 emits nothing and brings up
  // the message.
  await enter('2028');
  expect(picker.text()).toContain('请输入 1978–2027 的四位年份');
  // Signs other than digits are dropped and four digits kept: 20a2x45 becomes 20245 and then 2024.
  await enter('20a2x45');
  // An empty field stands for all years and emits `allValue`, here 0.
  await enter('');
  expect(picker.heard.map(([, year]) => year)).toEqual([2019, 2024, 0]);
});
