/*
 * Takes the week's learner through the pages that deal with points and the account. `openFromMenu`
 * is the shared way in: it goes to the first tab, opens the side menu and answers the page behind
 * an entry. The functions fail by waiting in vain for a page or a line, and `redeem` is the one
 * that also writes to the tally.
 */
import type { Locator } from '@playwright/test';
import { codeFromBanner } from '../kit/browser';
import { tap } from '../steps/tap';
import { shows, type Week } from './week';

/** In the mall, which shows the balance before and after. */
export async function redeem(week: Week, good: string, price: number): Promise<void> {
  // Read afresh at each use, `tally.balance` is the old balance until the booking and the new one
  // after it: 100 points and a price of 30 make the later lines look for 70.
  const { tally } = week;
  const mall = await week.goToTab('资讯');
  await mall.getByRole('button', { name: `我的积分 ${tally.balance}`, exact: true }).waitFor();
  await tap(mall, `${good} ${price}积分`);
  await tap(week.on('shop/detail'), '立即购买');
  const counter = week.on('profile/store-detail');
  await shows(counter, `我的积分 ${tally.balance}`);
  await tap(counter, '立即兑换', '确认兑换', '知道了');
  tally.book({ title: `兑换「${good}」`, points: -price });
  await shows(counter, `我的积分 ${tally.balance}`);
  // The pages are left in the reverse order of their opening, the counter before the detail, which
  // brings the mall back to the front.
  await week.leave(counter);
  await week.leave(week.on('shop/detail'));
  await mall.getByRole('button', { name: `我的积分 ${tally.balance}`, exact: true }).waitFor();
}

/** Answers the page to which an entry of the first tab's side menu leads. */
export async function openFromMenu(week: Week, entry: string, route: string): Promise<Locator> {
  await tap(await week.goToTab('查词'), '打开菜单', entry);
  return week.on(route);
}

/** Which ends the login; the learner comes back in with the new one. */
export async function changePassword(week: Week, password: string): Promise<void> {
  await tap(await openFromMenu(week, '设置', 'profile/settings'), '修改密码');
  const form = week.on('profile/change-password');
  // The number is shown masked: of eleven digits the first three and the last four stay.
  await shows(form, `${week.mobile.slice(0, 3)}****${week.mobile.slice(-4)}`);
  await tap(form, '获取验证码');
  // The code exists only after the tap above, and is read from the banner on the phone.
  await form.getByRole('textbox', { name: '验证码' }).fill(await codeFromBanner(week.phone));
  for (const name of ['新密码', '确认密码']) await form.getByRole('textbox', { name }).fill(password);
  await tap(form, '确认修改');

  const login = week.on('login/index');
  await tap(login, '账号密码登录');
  await login.getByPlaceholder('请输入手机号').fill(week.mobile);
  await login.getByPlaceholder('请输入密码').fill(password);
  await login.getByRole('checkbox').click();
  await tap(login, '登录');
  // Waits for the first page, so that the caller goes on only when the new password has let the
  // learner in.
  await week.on('index/index').waitFor();
}

export async function askForDeletion(week: Week): Promise<void> {
  await tap(await openFromMenu(week, '设置', 'profile/settings'), '注销账号');
  const form = week.on('profile/account-deletion');
  // The form wants this phrase typed out, and the box ticked, before the request is sent.
  await form.getByRole('textbox').fill('注销账号');
  await form.getByRole('checkbox').click();
  await tap(form, '申请注销账号', '确认申请');
  await shows(form, '注销申请已提交，请留意客服处理回复');
}
