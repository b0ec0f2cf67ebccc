import type { Page } from '@playwright/test';
import { customerOf } from '../server/shop/testShop';
import { isTold, pageOn } from './kit/browser';
import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';
import { tap } from './steps/tap';

const PHOTO = 'public/static/shop/goods/kana-cards.png';

async function choosePhoto(phone: Page, button: string): Promise<void> {
  const chooser = phone.waitForEvent('filechooser');
  await tap(phone, button, '从相册选择', '继续');
  await (await chooser).setFiles(PHOTO);
}

test('a good is found, bought, shipped to another address and rated, and another learner reads that', async ({
  install,
  learner,
  phone,
}) => {
  test.slow();
  const { house } = install;
  const { earn, good } = customerOf(house, learner.id);
  earn(500);
  house.frames.grant(learner.id, 'koi');
  await learner.post(
    '/avatar_frame/equip',
    (await learner.get<{ legacy_items: object[] }>('/avatar_frame/catalog')).legacy_items[0],
  );

  await openAt(phone, '/pages/shop/home');
  await tap(phone, /搜索课程/);
  await expect(phone.getByLabel('搜索商品')).toBeFocused();
  await phone.keyboard.insertText('随身卡片');
  await phone.keyboard.press('Enter');
  await expect(pageOn(phone, 'pages/shop/category').getByRole('listitem')).toHaveCount(1);
  await tap(phone, /五十音随身卡片.*积分/, '立即购买', '立即兑换');
  await phone.getByLabel('收货人姓名').fill('林小满');
  await phone.getByLabel('手机号码').fill('13800138000');
  await phone.getByLabel('详细地址').fill('文三路 18 号');
  await tap(phone, '确认兑换');
  await isTold(phone, '兑换成功！');

  const orders = await openAt(phone, '/pages/shop/orders?tab=unshipped');
  await expect(orders.getByText('五十音随身卡片')).toBeVisible();
  install.operator('order', 'accept', '1');
  await phone.reload();
  await tap(phone, '修改地址', '新增地址');
  await phone.getByLabel('收货人').fill('王五');
  await phone.getByLabel('手机号').fill('13900139000');
  await phone.getByLabel('详细地址').fill('科技园 1 号');
  await tap(phone, /所在地区/);
  await tap(phone, '确定', '保存');
  await expect(pageOn(phone, 'pages/shop/address').getByText('科技园 1 号')).toBeVisible();
  await tap(phone, '返回', '修改地址', /^王五/, '提醒发货');
  await isTold(phone, '已提醒商家发货');
  expect(install.operator('order', 'list')).toMatch(
    /reminders: 1 .* 王五 13900139000 广东省 深圳市 南山区 科技园 1 号/,
  );

  install.operator('order', 'ship', '1', '示例快递', 'YT1234567890');
  install.operator('order', 'trace', '1', '已到达深圳');
  await openAt(phone, '/pages/shop/orders');
  await tap(phone, '查看物流');
  await expect(phone.getByRole('dialog')).toContainText(/YT1234567890\s*已到达深圳/);
  await tap(phone, '关闭', '确认收货', '确定', '去评价');
  await phone.getByLabel('评价内容').fill('<b>卡片很结实</b>');
  await choosePhoto(phone, '添加图片');
  await expect(phone.getByRole('button', { name: '查看第 1 张图片' })).toBeVisible();
  await tap(phone, '提交评价');
  await isTold(phone, '评价成功');

  const other = await install.learner().newPhone();
  const product = await openAt(other, `/pages/shop/detail?id=${good('kana-cards').id}`);
  const review = product.getByRole('listitem').filter({ hasText: '<b>卡片很结实</b>' });
  await review.scrollIntoViewIfNeeded();
  for (const picture of ['img[src*="/frames/koi"]', 'img[src*="/uploads/"]']) {
    await expect(review.locator(picture)).not.toHaveJSProperty('naturalWidth', 0);
  }
  await expect(product.getByText('已售 1件')).toBeAttached();
});

test("a text that meets no network and a picture reach the operator once, whose answer is in the learner's sight", async ({
  install,
  phone,
}) => {
  const chat = await openAt(phone, '/pages/shop/service');
  await tap(phone, /怎样获得积分/);
  await expect(chat.getByText('积分不会过期')).toBeInViewport();

  await phone.context().setOffline(true);
  await chat.getByLabel('留言内容').fill('卡片什么时候发货');
  await tap(phone, '发送');
  await expect(chat.getByText('发送失败，点击重试')).toBeInViewport();
  await phone.context().setOffline(false);
  await tap(phone, '发送失败，点击重试');
  await expect(chat.getByText('留言已收到')).toHaveCount(1);
  await choosePhoto(phone, '选择图片');
  await expect(chat.getByText('留言已收到')).toHaveCount(2);
  expect(install.operator('support', 'list')).toMatch(/^2 .*什么时候发货\n3 .*\/uploads\/.*\n$/);

  // An open chat would show the answer at once, and it would be read.
  await phone.goto('about:blank');
  install.operator('support', 'answer', '2', '明天上午寄出');
  await openAt(phone, '/pages/shop/home');
  await tap(phone, '联系客服，1条未读客服消息');
  await expect(chat.getByAltText('发送的图片')).not.toHaveJSProperty('naturalWidth', 0);
  await expect(chat.getByText('明天上午寄出')).toBeInViewport();
});
