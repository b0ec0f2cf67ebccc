// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { lastToast } from '../../testing/openApp';
import { newCustomer } from './testing';

describe('the cart', () => {
  // Each good has a stock of 2 and is in the cart once, already ticked, so a tap on its box takes
  // the tick away.
  async function cartOf(...names: string[]) {
    const customer = await newCustomer();
    const { app, shop, good } = customer;
    for (const name of names) {
      shop.goods.setStock(good(name).id, 2);
      shop.cart.add(app.learner.id, good(name).id, 1);
    }
    await app.open('/pages/shop/cart');
    return customer;
  }

  it('steps between one and the stock, and takes back what the server did not get', async () => {
    const { app, shop } = await cartOf('course-kana');
    for (const name of ['减少', '增加', '增加']) await app.tap(name);
    // At one piece "减少" sends nothing, the first "增加" makes it 2, and the second meets the stock.
    // That leaves a single request.
    expect([lastToast(app), app.phone.asked('/shop/cartUpdate').length]).toEqual(['已达库存上限', 1]);
    // The changes of all three taps are lost on the way, so the page has to return to what the
    // server still holds: two ticked pieces at 9.90 each.
    app.network.fail('/shop/cartUpdate', 'request-lost', 3);
    for (const name of ['减少', '选择五十音', '全选']) await app.tap(name);
    expect(app.text()).toMatch(/合计 ¥19\.80 ?去结算\(2\)/);
    expect(shop.cart.read(app.learner.id).list).toMatchObject([{ qty: 2, selected: 1 }]);
  });

  it('ticks all goods for the server, too, after an answer was lost', async () => {
    const { app, shop } = await cartOf('course-kana', 'kana-cards');
    // The server takes the first tick away, but the page does not learn of it. "全选" therefore has
    // to send the tick for that good too, even if the page still believes it is set.
    app.network.fail('/shop/cartUpdate', 'answer-lost');
    for (const name of ['选择五十音入门课', '选择五十音随身卡片', '全选']) await app.tap(name);
    expect(shop.cart.read(app.learner.id).list).toMatchObject([{ selected: 1 }, { selected: 1 }]);
  });

  it('says how its goods can be bought, and deletes those that are chosen', async () => {
    const { app, shop } = await cartOf('course-kana', 'kana-cards');
    // The first try to pay has both goods ticked. The second has only the cards, which are bought
    // with points. The delete button counts pieces, 2 after the increase, while the dialog counts
    // 1 good.
    for (const name of ['去结算', '选择五十音入门课', '去结算', '增加五十音随身卡片', '编辑', '删除(2)'])
      await app.tap(name);
    expect(app.phone.toasts).toEqual(['现金结算暂未开放', '积分商品请到商品页兑换']);
    expect(app.text()).toContain('确定删除选中的 1 件商品吗？');
    await app.tap('确定');
    expect(app.text()).not.toContain('随身卡片');
    expect(shop.cart.read(app.learner.id).list).toMatchObject([{ title: '五十音入门课' }]);
  });
});

describe('the favourites', () => {
  async function favorites(second = 'course-n2') {
    const customer = await newCustomer();
    const { app, shop, good } = customer;
    for (const name of ['kana-cards', second, 'n3-word-book']) shop.favorites.toggle(app.learner.id, good(name).id);
    await app.open('/pages/shop/favorites');
    // Read from the server's own records, so the tests do not depend on what the page shows.
    const kept = () => shop.favorites.list(app.learner.id, { limit: 9, offset: 0 }).list.map(({ title }) => title);
    return { ...customer, kept };
  }

  it('remove a good that was removed elsewhere meanwhile, and one that is tapped twice', async () => {
    const { app, shop, good, kept } = await favorites();
    // The service only toggles, so the page's request for a good already removed would add it
    // again.
    shop.favorites.toggle(app.learner.id, good('course-n2').id);
    await app.tap('取消收藏：N2');
    // Holding the answer lets the second tap fall while the first request is still under way.
    const arrive = app.network.hold('/shop/favoriteToggle');
    for (const name of ['取消收藏：N3', '取消收藏：N3']) await app.tap(name);
    arrive();
    await app.settle();
    expect([kept(), app.controls('取消收藏').length]).toEqual([['五十音随身卡片'], 1]);
    // Two requests for N2, one that puts it back and one that removes it again, and a single one
    // for N3 despite its two taps.
    expect(app.phone.asked('/shop/favoriteToggle')).toHaveLength(3);
  });

  it('delete what the tab shows, and keep selected what could not be deleted', async () => {
    const { app, kept } = await favorites('n1-grammar-book');
    app.network.fail('/shop/favoriteToggle');
    // "全选" ticks all three goods, but the tab then shows only the two books, so only these are
    // deleted. The cards are outside the tab and stay.
    for (const name of ['编辑', '全选', '资料', '删除(2)', '确定']) await app.tap(name);
    expect([lastToast(app), kept()]).toEqual(['部分收藏未能删除，请重试', ['N3核心词汇手册', '五十音随身卡片']]);
    // The book that could not be deleted is still selected, so the button counts 1 and works
    // without a new choice.
    for (const name of ['删除(1)', '确定']) await app.tap(name);
    expect([lastToast(app), kept()]).toEqual(['已删除', ['五十音随身卡片']]);
  });
});

it('keeps the dialog of coupons open for a wrong code, and sends a right one once', async () => {
  const { app, shop } = await newCustomer();
  app.network.fail('/shop/coupons');
  await app.open('/pages/shop/coupons');
  // Not "未使用(0)": nobody has told yet.
  expect(app.text()).not.toContain('(0)');
  for (const name of ['已过期', '兑换优惠券']) await app.tap(name);
  // While the answer is held, the second tap on "兑换" must not send the code again: one toast for
  // the wrong code is expected, not two.
  const arrive = app.network.hold('/shop/couponRedeem');
  await app.fill('请输入兑换码', 'WRONG');
  for (const name of ['兑换', '兑换']) await app.tap(name);
  arrive();
  await app.settle();
  // The spaces around the code have to be cut off before it is sent.
  await app.fill('请输入兑换码', ` ${shop.coupons.issue('course')} `);
  await app.tap('兑换');
  expect(app.phone.toasts.slice(1)).toEqual(['兑换码不存在，请检查后重试', '兑换成功']);
  // The dialog was opened from the expired tab, yet the new coupon is in view afterwards, with its
  // count.
  expect(app.text()).toMatch(/未使用\(1\).*¥30.*满199元可用.*立即使用/);
});

describe('an address', () => {
  it('is checked, saved once, changed and deleted', async () => {
    const { app, shop } = await newCustomer();
    await app.open('/pages/shop/address');
    await app.tap('新增地址');
    for (const [field, text] of [
      ['收货人', ' <b>林</b> '],
      ['手机号', '13800138000'],
      ['街道', '文三路 18 号'],
    ] as const) {
      // Saving before each field is filled shows that the checks come one by one: each tap names
      // the first thing still missing.
      await app.tap('保存');
      await app.fill(field, text);
    }
    // The answer has to be queued before the tap that opens the picker.
    app.phone.pickerAnswers.push(['浙江省', '杭州市', '西湖区']);
    // The second tap on "保存" comes right after the first and must not save another address.
    for (const name of ['所在地区', '保存', '保存']) await app.tap(name);
    expect(app.phone.toasts).toEqual(['请输入收货人', '请输入正确手机号', '请输入详细地址', '已保存']);
    // Leaves time for the page to return to the list, where the saved address is tapped next.
    await app.pass({ ms: 600 });

    for (const name of ['西湖区', '设为默认地址', '保存']) await app.tap(name);
    await app.pass({ ms: 600 });
    // The name has lost its outer spaces, and its tags appear as plain text instead of being
    // rendered.
    expect(app.text()).toMatch(/<b>林<\/b> ?13800138000 ?默认 ?浙江省 杭州市 西湖区 文三路 18 号/);
    // Still one address: the second saving changed the row and did not add another.
    expect(shop.addresses.list(app.learner.id)).toHaveLength(1);
    for (const name of [/^删除/, '确定']) await app.tap(name);
    expect(app.text()).toContain('还没有收货地址');
  });

  it('offers only cities and districts of the chosen province', async () => {
    const { app } = await newCustomer();
    await app.open('/pages/shop/address-edit');
    // These three do not belong together. The province is kept, while the city and the district
    // have to be replaced by ones that lie in it.
    app.phone.pickerAnswers.push(['北京市', '深圳市', '南山区']);
    await app.tap('所在地区');
    expect(app.text()).toMatch(/北京市 北京市 (?!南山)\S+区/);
  });

  it('cannot be saved over while it could not be loaded', async () => {
    const { app, saveAddress } = await newCustomer();
    app.network.fail('/shop/addresses');
    await app.open(`/pages/shop/address-edit?id=${saveAddress()}`);
    // Without the loaded address the form would be empty, and saving it would overwrite the stored
    // one, so there is no button until loading succeeds.
    expect(app.controls('保存')).toEqual([]);
    await app.tap('重新加载');
    expect(app.text()).toContain('西湖区');
  });
});

it("counts in the learner's corner at every show, keeps a count that fails, and follows the operator's switch", async () => {
  const { app, shop, good } = await newCustomer();
  const { id } = app.learner;
  shop.favorites.toggle(id, good('kana-cards').id);
  await app.open('/pages/shop/mine');
  await app.tap('ID:');
  expect(app.phone.clipboard).toBe(String(id));
  for (const name of ['加入购物车', '加入购物车', '待评价']) await app.tap(name);
  expect(app.address()).toBe('/pages/shop/orders?tab=unrated');

  // While the orders are open the learner gains a coupon, the shop is closed and the next count of
  // favourites is made to fail.
  shop.coupons.redeem(id, shop.coupons.issue('course'));
  shop.goods.setOpen(false);
  app.network.fail('/shop/favorites');
  await app.pressBack();
  // The favourites keep their earlier 1, while the coupons and the two pieces in the cart are
  // counted anew. The end of the pattern makes sure that no goods are offered below while the shop
  // is closed.
  expect(app.text()).toMatch(/1 个收藏.*1 张可用.*2 件商品$/);
});

it('ends the login on the server too, and reaches the login page even if the settings are left', async () => {
  const { app } = await newCustomer();
  await app.open('/pages/shop/settings');
  // "返回" is tapped before the login page has opened, so going there must not depend on the
  // settings page still being present.
  for (const name of ['退出登录', '确定', '返回']) await app.tap(name);
  await app.pass({ ms: 400 });
  expect([app.address(), app.storage.get('token')]).toEqual(['/pages/login/index', undefined]);
  // The login is refused by the server itself, so it has not merely been forgotten on the phone.
  expect((await app.learner.get('/shop/cart')).code).toBe(401);
});
