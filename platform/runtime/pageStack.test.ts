import { describe, expect, it } from 'vitest';
import { PageStack, type PageView, type RouteRecord, type Stage } from './pageStack';

/**
 * Paths here have no leading slash, while the URLs passed to the stack do. The two tab pages allow
 * switching, the plain ones pushing and redirecting, and the transparent sheet leaves what lies
 * beneath in sight.
 */
const routes: RouteRecord[] = [
  { path: 'pages/splash', isEntry: true, isQuit: true },
  { path: 'pages/home', isQuit: true, isTabBar: true, tabBarIndex: 0 },
  { path: 'pages/shop', isQuit: true, isTabBar: true, tabBarIndex: 1 },
  { path: 'pages/a' },
  { path: 'pages/b' },
  { path: 'pages/sheet', backgroundColor: 'transparent' },
];

/** A stage without a screen that writes down what pages hear: "a:onShow". */
function openPhone(options: { consumesBack?: string; broken?: string } = {}) {
  const heard: string[] = [];
  const missing: string[] = [];
  const layers: string[] = [];
  let seen: string[] = [];
  const name = (path: string) => path.replace('pages/', '');
  const stage: Stage = {
    // Only pages/b can fail to load, and only once goOffline has been called. The flag is declared
    // further down, which works because the stack that calls this is created after it.
    prepare: (record) =>
      record.path === 'pages/b' && failing ? Promise.reject(new Error('offline')) : Promise.resolve(),
    preload: () => {},
    async open(page, created) {
      const view: PageView = {
        state: {},
        // Only onLoad writes its payload, as in a:onLoad{"id":"1"}. An empty query gives
        // a:onLoad{}, which heard() shortens to a:onLoad.
        tell(event, payload) {
          heard.push(`${name(page.record.path)}:${event}${event === 'onLoad' ? JSON.stringify(payload) : ''}`);
          // Two answers, as from two handlers, with the meaningful one second: a stack that looked
          // at the first alone would miss that the back was consumed.
          return [undefined, event === 'onBackPress' && name(page.record.path) === options.consumesBack];
        },
      };
      // The view is handed over before the drawing fails, so a broken page can still be told
      // onUnload.
      created(view);
      if (name(page.record.path) === options.broken) throw new Error('cannot be drawn');
    },
    // True only if there was a layer to take away; on an empty list pop gives undefined, hence
    // false.
    dismissLayer: () => layers.pop() !== undefined,
    close: (page) => heard.push(`${name(page.record.path)}:closed`),
    see: (pages) => (seen = [...pages].map((page) => name(page.record.path))),
  };
  let failing = false;
  const stack = new PageStack(routes, stage, (path) => missing.push(path));
  return {
    stack,
    layers,
    missing,
    goOffline: () => (failing = true),
    // A function, since see() replaces the array each time; a plain property would stay at the
    // empty first one.
    seen: () => seen,
    open: () => stack.pages().map((page) => name(page.route)),
    /** What was heard since the last question. */
    heard: () => heard.splice(0).map((line) => line.replace('{}', '')),
  };
}

type Phone = ReturnType<typeof openPhone>;

describe('the page stack', () => {
  const cases: {
    name: string;
    before: string[];
    act: (phone: Phone) => unknown;
    hears: string[];
    open: string[];
    seen?: string[];
  }[] = [
    {
      name: 'a pushed page covers its opener, and its query arrives as written',
      before: ['/pages/home'],
      // The query is not decoded: 100%25 stays as it is, and x without a value becomes an empty
      // string.
      act: ({ stack }) => stack.push('/pages/a?word=100%25&x'),
      hears: ['home:onHide', 'a:onLoad{"word":"100%25","x":""}', 'a:onShow', 'a:onReady'],
      open: ['home', 'a'],
    },
    {
      name: 'a redirect unloads the top page only',
      before: ['/pages/home', '/pages/a'],
      // The old page hears onUnload first but is closed last, after the new one is ready.
      act: ({ stack }) => stack.redirect('/pages/b'),
      hears: ['a:onUnload', 'b:onLoad', 'b:onShow', 'b:onReady', 'a:closed'],
      open: ['home', 'b'],
    },
    {
      name: 'going back over two pages shows the one that was uncovered',
      before: ['/pages/home', '/pages/a', '/pages/b'],
      // Pages go from the top down, and a, uncovered only in passing, never hears onShow.
      act: ({ stack }) => stack.back(2),
      hears: ['b:onUnload', 'a:onUnload', 'b:closed', 'a:closed', 'home:onShow'],
      open: ['home'],
    },
    {
      name: 'a switched tab keeps the tab it leaves and closes what lay above it',
      before: ['/pages/home', '/pages/a'],
      // The query is dropped: shop:onLoad comes without one. Home hears nothing, having been
      // hidden when a was pushed.
      act: ({ stack }) => stack.switchTab('/pages/shop?never=seen'),
      hears: ['a:onUnload', 'shop:onLoad', 'shop:onShow', 'shop:onReady', 'a:closed'],
      open: ['shop'],
    },
    {
      name: 'a relaunch closes every page, hidden tabs included, and may carry a query to a tab',
      before: ['/pages/home', 'tab:/pages/shop', '/pages/a'],
      act: ({ stack }) => stack.relaunch('/pages/home?from=quiz'),
      hears: [
        'a:onUnload',
        'shop:onUnload',
        'home:onUnload',
        'home:onLoad{"from":"quiz"}',
        'home:onShow',
        'home:onReady',
        'a:closed',
        'shop:closed',
        'home:closed',
      ],
      open: ['home'],
    },
    {
      name: 'a transparent page leaves the one beneath in sight, though that one is hidden',
      before: ['/pages/home', '/pages/a'],
      act: ({ stack }) => stack.push('/pages/sheet'),
      hears: ['a:onHide', 'sheet:onLoad', 'sheet:onShow', 'sheet:onReady'],
      open: ['home', 'a', 'sheet'],
      seen: ['sheet', 'a'],
    },
    {
      name: 'a page opened while the app is in the background shows when the app does',
      before: ['/pages/home'],
      // The onHide of home comes from the app leaving the foreground, not from the push. The new
      // page is ready before it is shown, the reverse of the usual order.
      act: async ({ stack }) => {
        stack.setForeground(false);
        await stack.push('/pages/a');
        stack.setForeground(true);
      },
      hears: ['home:onHide', 'a:onLoad', 'a:onReady', 'a:onShow'],
      open: ['home', 'a'],
    },
  ];

  it.each(cases)('$name', async ({ before, act, hears, open, seen }) => {
    const phone = openPhone();
    // The first URL starts the empty stack, a tab: prefix of four characters is cut off before
    // switching, and the rest are pushed.
    for (const [index, url] of before.entries()) {
      if (index === 0) await phone.stack.relaunch(url);
      else if (url.startsWith('tab:')) await phone.stack.switchTab(url.slice(4));
      else await phone.stack.push(url);
    }
    // Discards what the setup caused.
    phone.heard();
    await act(phone);
    expect(phone.heard()).toEqual(hears);
    expect(phone.open()).toEqual(open);
    if (seen) expect(phone.seen()).toEqual(seen);
  });

  it('keeps a visited tab alive and only shows it again', async () => {
    const { stack, heard } = openPhone();
    await stack.relaunch('/pages/home');
    await stack.switchTab('/pages/shop');
    heard();
    await stack.switchTab('/pages/home');
    expect(heard()).toEqual(['shop:onHide', 'home:onShow']);
  });

  it.each([
    ['back without a page below', (stack: PageStack) => stack.back(), 'navigateBack:fail'],
    ['push to a tab page', (stack: PageStack) => stack.push('/pages/shop'), 'navigateTo:fail'],
    ['redirect to a tab page', (stack: PageStack) => stack.redirect('/pages/shop'), 'redirectTo:fail'],
    ['switch to an ordinary page', (stack: PageStack) => stack.switchTab('/pages/a'), 'switchTab:fail'],
    ['push to an unknown page', (stack: PageStack) => stack.push('/pages/nowhere?x=1'), 'is not found'],
  ])('refuses a %s and leaves everything as it was', async (_name, act, text) => {
    const { stack, heard, open } = openPhone();
    await stack.relaunch('/pages/home');
    heard();
    await expect(act(stack)).rejects.toMatchObject({ errMsg: expect.stringContaining(text) });
    expect(heard()).toEqual([]);
    expect(open()).toEqual(['home']);
  });

  it('reports a missing page, and leaves the opener shown when the code of a page cannot be had', async () => {
    const phone = openPhone();
    await phone.stack.relaunch('/pages/home');
    await phone.stack.push('/pages/nowhere?x=1').catch(() => {});
    expect(phone.missing).toEqual(['pages/nowhere']);
    phone.heard();
    phone.goOffline();
    await expect(phone.stack.push('/pages/b')).rejects.toThrow('offline');
    // Home hears no onHide, so the code of a page must be at hand before its opener is hidden.
    expect(phone.heard()).toEqual([]);
  });

  it('opens a page once, however often it is tapped while it is on its way', async () => {
    const { stack, open } = openPhone();
    await stack.relaunch('/pages/home');
    // Both pushes start before either has finished, so they share one page and one channel. The
    // later push, made after that, opens a second a.
    const [first, second] = await Promise.all([stack.push('/pages/a?id=1'), stack.push('/pages/a?id=1')]);
    expect(second).toBe(first);
    await stack.push('/pages/a?id=1');
    expect(open()).toEqual(['home', 'a', 'a']);
  });

  it('goes on with the opener when a page cannot be drawn', async () => {
    const { stack, open, seen, heard } = openPhone({ broken: 'a' });
    await stack.relaunch('/pages/home');
    await expect(stack.push('/pages/a')).rejects.toThrow('cannot be drawn');
    expect(heard().slice(-3)).toEqual(['a:onUnload', 'a:closed', 'home:onShow']);
    expect([open(), seen()]).toEqual([['home'], ['home']]);
  });

  it('closes what lies over a page before it asks that page about a back', async () => {
    const { stack, layers, heard } = openPhone({ consumesBack: 'a' });
    await stack.relaunch('/pages/a');
    heard();
    layers.push('dialog');
    // Array items are evaluated left to right, so the log is read after the press.
    expect([stack.pressBack(), heard()]).toEqual(['consumed', []]);
    expect([stack.pressBack(), heard()]).toEqual(['consumed', ['a:onBackPress']]);
  });

  it('asks a page before a back of the person, and never before a back of the app', async () => {
    const { stack, open, heard } = openPhone({ consumesBack: 'a' });
    await stack.relaunch('/pages/home');
    expect(stack.pressBack()).toBe('leave');
    await stack.push('/pages/a');
    expect(stack.pressBack()).toBe('consumed');
    await stack.push('/pages/b');
    // This press already takes b off the stack; the back() below then closes a, which would have
    // refused a press, and leaves home.
    expect(stack.pressBack()).toBe('back');
    heard();
    await stack.back();
    expect(open()).toEqual(['home']);
    expect(heard().filter((line) => line.includes('BackPress'))).toEqual([]);
  });

  it('keeps what an opener sends until the opened page listens', async () => {
    const { stack } = openPhone();
    await stack.relaunch('/pages/home');
    const opened = await stack.push('/pages/a');
    opened.emit('words', [1, 2]);
    const got: unknown[] = [];
    // The opened page finds its end of the channel by its own state object.
    const page = stack.pages().at(-1)!.state;
    stack.opener(page).on('words', (words) => got.push(words));
    opened.on('answer', (answer) => got.push(answer));
    stack.opener(page).emit('answer', 'thanks');
    expect(got).toEqual([[1, 2], 'thanks']);
  });
});
