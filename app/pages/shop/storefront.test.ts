// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { lastToast, openApp, type TestApp } from '../../testing/openApp';
import { parseItem } from './category/categoryCard';
import { newCustomer, queriesOf, scrollToEnd } from './testing';

/**
 * The mall's own tab. Tests that expect to stay on the page compare the address with this same
 * path.
 */
const HOME = '/pages/shop/home';

/**
 * Counts goods by their cart buttons. The colon in the pattern belongs to the label of a card,
 * which goes on after it; the button of the product page has no colon and would not be counted.
 */
const cards = (app: TestApp): number => app.controls(/^加入购物车：/).length;
/**
 * Whitespace is removed so that a clock drawn in several elements still compares as one string
 * such as "00:01:05". Without a timer on the page this throws instead of giving an empty text.
 */
const countdown = (app: TestApp): string => app.root().querySelector('[role="timer"]')!.textContent.replace(/\s/g, '');

describe('the tab', () => {
  it('pages through the goods, and shows the learning services once the operator has closed the shop', async () => {
    const { app, shop, earn } = await newCustomer();
    earn(1234);
    await app.open(HOME);
    expect([cards(app), app.controls('我的积分 1,234').length]).toEqual([20, 1]);
    await scrollToEnd(app);
    // Opening asks for the first 20 goods, the first scroll brings the other 10. This second
    // scroll must send nothing, so the count of requests stays at 2 and the end of the list is
    // announced.
    await scrollToEnd(app);
    expect([cards(app), app.phone.asked('/shop/items').length]).toEqual([30, 2]);
    expect(app.text()).toContain('没有更多了');

    await app.tap('精选文章');
    expect(app.address()).toBe('/pages/article/index');
    // The shop closes while the article page is on top, so the change can only be noticed on the
    // way back. The goods must not be asked for again then: the count below is still 2.
    shop.goods.setOpen(false);
    await app.pressBack();
    expect(app.text()).toContain('领取学习资料');
    expect(app.phone.asked('/shop/items')).toHaveLength(2);
  });

  it('leads at each visit to another part of the app that nothing else leads to', async () => {
    const { app } = await newCustomer();
    const seen: string[] = [];
    // Seven taps with the first name repeated at the end: six different addresses prove that no
    // two names share a target, and that the first one still leads to the same place on a later
    // visit.
    for (const name of ['精选文章', '笔记社区', '疑问互助', 'PK 对战', '组队背词', '个人主页', '精选文章']) {
      await app.open(HOME);
      await app.tap(name);
      seen.push(app.address());
      await app.stack.back();
    }
    expect(new Set(seen).size).toBe(6);
  });

  it('takes its face from the newest answer alone', async () => {
    const { app, shop } = await newCustomer();
    // The request made at opening stays unanswered while the shop closes and the app goes to the
    // background and returns. When it is released at last, it must not bring back the goods
    // heading that belongs to the open shop.
    const arrive = app.network.hold('/shop/displayConfig');
    await app.open(HOME);
    shop.goods.setOpen(false);
    await app.setForeground(false);
    await app.setForeground(true);
    arrive();
    await app.settle();
    expect(app.text()).not.toContain('猜你喜欢');
  });

  it("counts down by the server's clock, and brings the next offer at midnight", async () => {
    const { app, shop } = await newCustomer();
    // Leaves 65 seconds until midnight, hence 00:01:05. After 64 of them one second is left, and
    // the last one must not stop at zero but show the next offer with a full 24:00:00.
    app.server.clock.pass({ hours: 19, minutes: 58, seconds: 55 });
    await app.open(HOME);
    expect(countdown(app)).toBe('00:01:05');
    await app.pass({ seconds: 64 });
    expect(countdown(app)).toBe('00:00:01');
    await app.pass({ seconds: 1 });
    expect(countdown(app)).toBe('24:00:00');

    // Read from the shop only after midnight, so the tap looks for the title of the new offer, and
    // the product page has to show the seckill price of that same offer.
    const { title, seckill_points: points } = shop.goods.offer()!.items[0]!;
    await app.tap(title);
    expect(app.text()).toContain(`限时秒杀 ${points.toLocaleString()}积分`);
  });

  it('does not pass a failed load off as no offer', async () => {
    const { app } = await newCustomer();
    app.network.fail('/shop/seckillCurrent');
    await app.open(HOME);
    expect(app.text()).not.toContain('暂无秒杀商品');
    await app.tap(/重新加载/);
    // A running countdown shows that the retry really fetched an offer; the error merely
    // disappearing would not be enough.
    expect(countdown(app)).not.toBe('00:00:00');
  });

  it('does not ask again for an offer that has ended before it came', async () => {
    const { app } = await newCustomer();
    // The offer ends at the very moment of the server's time, so nothing is left to count. A page
    // that asks again whenever it reaches zero would repeat itself here; after five seconds there
    // must still be one request.
    app.phone.answer('/shop/seckillCurrent', { seckill: { server_time: 9, end_time: 9, items: [{ item_id: 1 }] } });
    await app.open(HOME);
    await app.pass({ seconds: 5 });
    expect([countdown(app), app.phone.asked('/shop/seckillCurrent').length]).toEqual(['00:00:00', 1]);
  });

  // A web link is copied to the clipboard and the page stays. A link of type "page" is followed,
  // and the address then stands without the query. Without a link_type nothing happens, even
  // though the link looks like a path of the app.
  it.each([
    [{ link: 'https://varnelo.example/a', link_type: 'url' }, HOME, 'https://varnelo.example/a'],
    [{ link: '/pages/index/index?from=shop', link_type: 'page' }, '/pages/index/index', ''],
    [{ link: '/pages/shop/cart' }, HOME, ''],
  ])('follows a banner %j', async (banner, address, clipboard) => {
    const { app } = await newCustomer();
    app.phone.answer('/banner/list', { list: [{ title: '横幅', ...banner }] });
    await app.open(HOME);
    await app.tap('横幅');
    expect([app.address(), app.phone.clipboard]).toEqual([address, clipboard]);
  });
});

describe('a list of goods', () => {
  it('is reached by a chip, and keeps the direction of the price while another order is chosen', async () => {
    const app = await openApp(HOME);
    await app.tap('热门课程');
    expect(cards(app)).toBe(6);
    // The second tap on the price turns ascending into descending. Sales comes between, and the
    // last tap must return to price_desc rather than start again at price_asc. The request made by
    // opening the list is cut off by slice(1).
    for (const tab of ['综合', '价格', '价格', '销量', '价格']) await app.tap(tab);
    const sorts = queriesOf(app, '/shop/items').map(({ sort }) => sort);
    expect(sorts.slice(1)).toEqual(['default', 'price_asc', 'price_desc', 'sales', 'price_desc']);
    expect(app.text()).toMatch(/价格↓.*¥599.*¥9\.9/);
  });

  it('drops the answer to an older question, and goes on with the word that it began with', async () => {
    const { app } = await newCustomer();
    const arrive = app.network.hold('/shop/items');
    await app.open('/pages/shop/category');
    await app.fill('搜索商品', '敬语入门');
    await app.tap('最新');
    arrive();
    await app.settle();
    expect(cards(app)).toBe(1);

    await app.tap('清空搜索');
    // This word is typed but never searched for. The page that fails and its retry must still
    // belong to the empty search, so 20 cards grow to 30 instead of mixing two questions.
    await app.fill('搜索商品', '还没确认');
    app.network.fail('/shop/items');
    await scrollToEnd(app);
    expect(cards(app)).toBe(20);
    await app.tap('重新加载');
    expect(cards(app)).toBe(30);
  });

  it('shows one badge in the corner, the cover of a course, and what was sold', () => {
    // Of three tags one becomes the badge, while the live tag sets a flag of its own. 15,000 sold
    // is shortened to 1.5万, and being for members only takes the badge over from the tags.
    const item = { title: '五十音入门课', badge_tags: ['热门', '直播', '别的'], stock_sold: 15_000 };
    expect(parseItem(item, 0)).toMatchObject({ badge: '热门', isLive: true, soldText: '已有 1.5万人学习' });
    expect(parseItem(item, 0).cover).toContain('course-kana');
    expect(parseItem({ ...item, is_vip_only: true }, 0).badge).toBe('会员专享');
  });
});

describe('the product page', () => {
  async function product(name: string) {
    const customer = await newCustomer();
    await customer.app.open(`/pages/shop/detail?id=${customer.good(name).id}`);
    return customer;
  }

  // An undefined toast means that the purchase went on to the points page. The other two goods
  // stay where they are and say why; the query is cut off since it holds the id.
  it.each([
    ['course-listening', '现金结算暂未开放', '/pages/shop/detail'],
    ['members-pin', '暂不可购买', '/pages/shop/detail'],
    ['kana-cards', undefined, '/pages/profile/store-detail'],
  ])('lets %s be bought only with points', async (name, toast, page) => {
    const { app } = await product(name);
    await app.tap('立即购买');
    expect([lastToast(app), app.address().split('?')[0]]).toEqual([toast, page]);
  });

  it('goes into the cart once for a double tap', async () => {
    const { app, shop } = await product('kana-cards');
    // Holding the answer keeps the first request open during the second tap, which is the moment
    // in which a double tap could add two pieces.
    const release = app.network.hold('/shop/cartAdd');
    for (const name of ['加入购物车', '加入购物车']) await app.tap(name);
    release();
    await app.settle();
    expect(shop.cart.read(app.learner.id).list).toMatchObject([{ qty: 1 }]);
  });

  it('goes into the cart once when the first answer was lost, and twice for who has seen it there', async () => {
    const { app, shop } = await product('kana-cards');
    const pieces = (): number => shop.cart.read(app.learner.id).count;
    // Two answers get lost after the server has done its work, so three taps are one attempt and
    // its repeats: one piece. The next tap is a new wish (2), the one after it loses its answer
    // but counts (3). Seeing the cart ends that attempt, so the tap after it adds a piece (4)
    // instead of passing for a repeat.
    app.network.fail('/shop/cartAdd', 'answer-lost', 2);
    for (const name of ['加入购物车', '加入购物车', '加入购物车']) await app.tap(name);
    expect([lastToast(app), pieces()]).toEqual(['已加入购物车', 1]);
    await app.tap('加入购物车');
    app.network.fail('/shop/cartAdd', 'answer-lost');
    await app.tap('加入购物车');
    expect(pieces()).toBe(3);
    await app.tap('购物车');
    await app.pressBack();
    await app.tap('加入购物车');
    expect(pieces()).toBe(4);
  });

  it('tells who is logged in the true reason of a failure, and takes the heart back', async () => {
    const { app } = await product('tea-cup');
    await app.tap('加入购物车');
    expect(lastToast(app)).toBe('商品已售罄');
    await app.tap('收藏');
    // The heart was set while online. Taking it off fails here, so the button must return to
    // pressed, the state that the server still has.
    app.network.offline = true;
    await app.tap('收藏');
    expect([lastToast(app), app.controls('收藏')[0]!.getAttribute('aria-pressed')]).toEqual(['网络请求失败', 'true']);
  });

  it('says that a good does not exist, and offers no way to buy it', async () => {
    const app = await openApp('/pages/shop/detail?id=999');
    expect(app.text()).toContain('商品不存在或已下架');
    expect(app.controls('立即购买')).toEqual([]);
  });

  it('shares its title with a link', async () => {
    const { app } = await product('kana-cards');
    await app.tap('分享');
    expect(app.phone.clipboard).toContain('商城发现了「五十音随身卡片」，快来看看～\nhttps://');
  });
});
