import { once } from 'node:events';
import { codeFromBanner, FIRST_TAB, isTold, logInNewLearner, pageOn } from './kit/browser';
import { expect, test } from './kit/fixtures';
import { openFromFirstTab } from './kit/pages';
import { tap } from './steps/tap';

test('the documents can be read before anything is agreed to', async ({ walk }) => {
  const page = await walk.openPhone(await walk.startServer());
  await page.getByRole('button', { name: '阅读《隐私政策》' }).click();
  await expect(page.getByRole('heading', { name: 'Varnelo 隐私政策' })).toBeVisible();
  await expect(page.getByText('已获取最新协议')).toBeVisible();
  await page.getByRole('button', { name: '返回' }).click();
  await expect(page.getByRole('button', { name: '同意并继续' })).toBeVisible();
});

test('a first start whose script is lost can be tried again', async ({ walk }) => {
  const address = await walk.startServer();
  const page = await walk.openPhone('about:blank');
  await page.route(/\/assets\/start-[\w-]+\.js$/, (route) => route.abort(), { times: 1 });
  await page.goto(address);
  // It is offered after ten seconds.
  await page.evaluate(() => document.getAnimations().forEach((animation) => void (animation.currentTime = 10_001)));
  await page.getByRole('link', { name: '重试' }).click();
  await expect(page.getByRole('button', { name: '同意并继续' })).toBeVisible();
});

test('a login outlives a restart of the server', async ({ walk }) => {
  const address = await walk.startServer();
  const page = await walk.openPhone(address);
  await logInNewLearner(page);
  await walk.stopServer(address);
  await walk.startServerAgain(address);
  const refreshed = page.waitForResponse(/\/api\/user\/index$/);
  await page.reload();
  await expect(page.locator(FIRST_TAB)).toBeVisible();
  expect(((await (await refreshed).json()) as { code: number }).code).toBe(1);
});

test('a new password, set on a second phone, signs the first one out', async ({ walk }) => {
  const address = await walk.startServer();
  const [first, second] = [await walk.openPhone(address), await walk.openPhone(address)];
  const mobile = await logInNewLearner(first);

  await second.getByRole('button', { name: '同意并继续' }).click();
  await second.getByRole('button', { name: '账号密码登录' }).click();
  await second.getByRole('button', { name: '忘记密码' }).click();
  await second.getByRole('checkbox').click();
  await second.getByPlaceholder('请输入手机号').fill(mobile);
  await second.getByRole('button', { name: '获取验证码' }).click();
  await second.getByPlaceholder('请输入验证码').fill(await codeFromBanner(second));
  await second.getByPlaceholder('设置新密码').fill('sakura-2026');
  await second.getByRole('button', { name: '设置密码并返回登录' }).click();
  await second.getByPlaceholder('请输入密码').fill('sakura-2026');
  await second.keyboard.press('Enter');
  await expect(second.locator(FIRST_TAB)).toBeVisible();

  // The tap asks the server, unless the app has asked by itself meanwhile: then there is nothing left to tap.
  void first
    .getByRole('button', { name: '刷词' })
    .click()
    .catch(() => {});
  await isTold(first, '密码已修改，请重新登录');
  await expect(first.getByRole('button', { name: '手机号快捷登录' })).toBeVisible();
});

test('a learner whose server is gone is told so, keeps what was typed and goes on when it is back', async ({
  walk,
}) => {
  const address = await walk.startServer();
  const page = await walk.openPhone(address);
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: '手机号快捷登录' }).click();
  await page.getByRole('checkbox').click();
  await page.getByPlaceholder('请输入手机号').fill('13800138000');
  await walk.stopServer(address);
  await page.getByRole('button', { name: '获取验证码' }).click();
  await isTold(page, '网络请求失败');
  // Even the code of this page is not there yet.
  await page.getByRole('button', { name: '《用户协议》' }).click();
  await isTold(page, '页面打开失败');

  // One that is closing refuses the stream on which the codes arrive.
  const closing = await walk.standIn(address, (_, answer) => answer.writeHead(503).end());
  await once(closing, 'request');
  closing.close();
  closing.closeAllConnections();
  await walk.startServerAgain(address);
  await page.getByRole('button', { name: '《用户协议》' }).click();
  await expect(page.getByRole('heading', { name: 'Varnelo 用户服务协议' })).toBeVisible();
  await page.getByRole('button', { name: '返回' }).click();
  await page.getByRole('button', { name: '获取验证码' }).click();
  await page.getByPlaceholder('请输入验证码').fill(await codeFromBanner(page));
  await page.keyboard.press('Enter');
  await expect(page.locator(FIRST_TAB)).toBeVisible();
});

test('an app that is still open when the server gets a new build starts anew, but no form goes without a word', async ({
  walk,
}) => {
  const address = await walk.startServer();
  const page = await walk.openPhone(address);
  await logInNewLearner(page);
  await page.evaluate(() => {
    const now = performance.now.bind(performance);
    performance.now = () => now() + 60_000;
  });
  await page.route(/\/assets\/avatar-frame-/, (route) => route.fulfill({ status: 404 }));
  await page.route(/\/assets\/about-/, (route) => route.fulfill({ status: 404 }), { times: 1 });
  const newPage = '<script type="module" src="/assets/index-of-the-new-build.js"></script>';
  await page.route(`${address}/`, (route) => route.fulfill({ contentType: 'text/html', body: newPage }), {
    times: 2,
  });

  await openFromFirstTab(page, '/pages/profile/edit');
  const form = pageOn(page, 'pages/profile/edit');
  await form.getByPlaceholder('请输入昵称').fill('还没有保存');
  await form.getByRole('button', { name: '修改头像框' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: '取消' }).click();
  await expect(form.getByPlaceholder('请输入昵称')).toHaveValue('还没有保存');
  await tap(page, '返回', '放弃');

  const openAbout = async () => {
    await page.getByRole('button', { name: '打开菜单' }).click();
    await page.getByRole('button', { name: '关于' }).click();
  };
  const restart = page.waitForEvent('load');
  await openAbout();
  await restart;
  await expect(page.locator(FIRST_TAB)).toBeVisible();
  await openAbout();
  await expect(page.getByRole('heading', { name: '关于' })).toBeVisible();
});

test('the back button of the browser leads through the app, also where nothing lies before it', async ({ walk }) => {
  const address = await walk.startServer();
  const opener = await walk.openPhone(address);
  const opening = opener.waitForEvent('popup');
  await opener.evaluate((url) => void open(url), address);
  const page = await opening;
  const consent = page.getByRole('button', { name: '同意并继续' });
  for (const document of ['《用户协议》', '《隐私政策》']) {
    await page.getByRole('button', { name: `阅读${document}` }).click();
    await expect(page.getByRole('button', { name: '打开在线协议' })).toBeVisible();
    // The second of them would leave the app, and finds nowhere to go.
    for (let press = 0; press < 2; press += 1) {
      await page.evaluate(() => history.back());
      await expect(consent).toBeVisible();
    }
  }
});
