/*
 * Describes the hand-run calls of a test screen as a table, grouped under section titles. An entry
 * joins a button to the request that it sends, optionally with a prompt whose text goes into the
 * call and a summary that turns the answer's data into a short line. Login and logout also pass
 * through beginLogin and endLogin, so running them changes the login of the app itself and with it
 * what later calls are sent as. maskedJson prepares a result for display and hides its token.
 */
import type { ApiEnvelope, Listed } from '../../../../contract/envelope';
import type { PointsAccount, PointsLogEntry } from '../../../../contract/points';
import type { ShopItem, ShopItemDetail } from '../../../../contract/shop';
import { beginLogin, readLogin } from '../../../api/login/beginLogin';
import { endLogin } from '../../../api/login/endLogin';
import { shopApi } from '../../../api/shopApi';
import { userApi } from '../../../api/userApi';
import { testMobile } from '../../../config';
import { type Fields, type FieldsOf, recordOf, recordsOf, textIn } from '../../../utils/records/fields';

export interface ApiTest {
  button: string;
  /** Of its line among the results. */
  name: string;
  /** Begins its toasts. */
  verb: '发送' | '登录' | '获取' | '退出';
  /** Asked first; the call gets what is typed. */
  prompt?: { title: string; content: string };
  /**
   * Resolves to the whole envelope, not just its data, so the caller can show the complete answer.
   * Entries without a prompt ignore the argument.
   */
  call(typed: string): Promise<ApiEnvelope>;
  /** What its line says after a success, where that is more than that it was one. Each reads an answer of its own. */
  summary?(data: Fields): string;
}

/**
 * An answer without a readable login, or one that beginLogin does not accept, is turned into an
 * error. Otherwise the test would report success while the app is still logged out.
 */
async function testMobileLogin(code: string): Promise<ApiEnvelope> {
  const answer = await userApi.mobileLogin(testMobile, code);
  const login = readLogin(answer.data);
  if (!login || !beginLogin(login)) throw new Error('login_not_kept');
  return answer;
}

/**
 * The local login ends only after the server has answered. If the call throws, endLogin is skipped
 * and the token stays.
 */
async function testLogout(): Promise<ApiEnvelope> {
  const answer = await userApi.logout();
  endLogin();
  return answer;
}

export const apiTestSections: Record<string, ApiTest[]> = {
  登录注册接口: [
    { button: '1. 测试发送验证码', name: '发送验证码', verb: '发送', call: () => userApi.sendSms(testMobile) },
    {
      button: '2. 测试手机号登录',
      name: '手机号登录',
      verb: '登录',
      prompt: { title: '输入验证码', content: '请输入收到的验证码（测试可先调用发送验证码）' },
      call: testMobileLogin,
    },
    { button: '3. 测试获取用户信息', name: '获取用户信息', verb: '获取', call: () => userApi.getUserInfo() },
    { button: '4. 测试退出登录', name: '退出登录', verb: '退出', call: testLogout },
  ],
  积分商城接口: [
    {
      button: '5. 测试获取积分账户',
      name: '积分账户',
      verb: '获取',
      call: () => shopApi.getPointsAccount(),
      // An empty balance text is shown as 0 instead of leaving nothing after the colon.
      summary: (account: FieldsOf<PointsAccount>) => `积分: ${textIn(account, 'balance') || 0}`,
    },
    {
      button: '6. 测试获取积分流水',
      name: '积分流水',
      verb: '获取',
      call: () => shopApi.getPointsLog('all', 1, 10),
      // Counts the entries of the page received, not the total that exists.
      summary: ({ list }: FieldsOf<Listed<PointsLogEntry>>) => `共${recordsOf(list).length}条`,
    },
    {
      button: '7. 测试获取商品列表',
      name: '商品列表',
      verb: '获取',
      call: () => shopApi.getShopItems(1, 10),
      summary: ({ list }: FieldsOf<Listed<ShopItem>>) => `共${recordsOf(list).length}个商品`,
    },
    {
      button: '8. 测试获取商品详情',
      name: '商品详情',
      verb: '获取',
      prompt: { title: '输入商品ID', content: '请输入要测试的商品ID' },
      // Takes the leading digits and ignores what follows: " 12abc" asks for 12. Empty input or
      // "abc" asks for 0, so the answer to an unknown id can be seen too.
      call: (typed) => shopApi.getShopItemDetail(Number(/^\s*\d+/.exec(typed)?.[0] ?? 0)),
      summary: ({ item }: FieldsOf<ShopItemDetail>) => textIn(recordOf<ShopItem>(item), 'title'),
    },
  ],
};

/** Whoever sees the screen, or a picture of it, must not get a login from it. */
export const maskedJson = (result: unknown): string =>
  JSON.stringify(
    result instanceof Error ? { ...result, message: result.message } : result,
    (name, value: unknown) => (name === 'token' ? '******' : value),
    2,
  );
