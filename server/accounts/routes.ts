/*
 * Registers the account endpoints: sending codes, logging in, changing password, phone or email,
 * and reading or editing the profile and devices. Where a route has a schema, the input is checked
 * before the handler runs, which then leaves the work to a store of `house`. Tries at a code or
 * password run through `guess`, which counts them by network and forgives those that succeed.
 * Logins end in `begin`, which opens the session and answers with profile and token. Codes go out
 * through `sendCode`, and the route that takes a code names the same event it was issued for.
 */
import type { FastifyRequest } from 'fastify';
import { Type } from 'typebox';
import type { BindRequired, LoginAnswer, LoginType, UserIndexAnswer } from '../../contract/account';
import { networkOf } from '../http/network';
import type { Routes } from '../http/routes';
import { pageQuery, sliceOf } from '../http/paging';
import { loggedOut, Refusal } from '../http/refusal';
import { courierFor } from '../phone/courier';
import { BUSY } from '../workroom/turns';
import { type CodeEvent, codeEvents, codeMessage, EMAIL_EVENT } from './codes';
import { Guesses } from './guesses';
import { type Visitor, visitorOf } from './visitor';

/**
 * Eleven digits, the first a 1, without country code or blanks.
 */
const Mobile = Type.String({ pattern: '^1\\d{10}$' });
/**
 * A string and not a number, so that a code such as 012345 keeps its leading zero.
 */
const Captcha = Type.String({ pattern: '^\\d{6}$' });
const Email = Type.String({ pattern: '^[^\\s@]+@[^\\s@]+\\.[^\\s@]+$', maxLength: 254 });
const WechatCode = Type.String({ minLength: 1, maxLength: 512 });
/**
 * The lower bound holds only where a password is set; the login route takes 1 to 30 characters and
 * leaves the verdict to the comparison.
 */
const NewPassword = Type.String({ minLength: 6, maxLength: 30 });

export const accountRoutes: Routes = (api, house) => {
  const { accounts, thirdAccounts, codes, emails, profiles, sessions, phone, clock, settings } = house;
  // One counter for all routes below, so tries of one network at different routes are counted
  // together.
  const guesses = new Guesses(clock);
  // The session is stored before the profile is read. The token goes out in this answer only,
  // since the session row keeps just its hash.
  const begin = (visitor: Visitor, userId: number, type: LoginType): LoginAnswer => {
    const token = sessions.begin(userId, { ...visitor, type });
    return { userinfo: { ...profiles.record(userId), token } };
  };

  /** Sends a code that proves a number or an address. */
  const sendCode = async (
    request: FastifyRequest,
    message: { channel: 'sms' | 'email'; to: string },
    issue: (network: string) => ReturnType<typeof codes.issue>,
  ): Promise<void> => {
    // Chosen before the code is issued, so that a failure here leaves no code behind.
    const send = courierFor(request, { settings, phone });
    const { code, withdraw } = issue(networkOf(request));
    try {
      await send({ ...message, text: codeMessage(code) });
    } catch (error) {
      // A code that could not be sent is withdrawn, and the error still reaches the caller.
      withdraw();
      throw error;
    }
  };

  // Logins that have ended count too, because `lastIn` looks at the newest one whether open or
  // not. A number without an account is never known.
  const isKnown = ({ browser }: Visitor, mobile: string): boolean => {
    const owner = accounts.idOfMobile(mobile);
    return owner !== undefined && sessions.lastIn(owner, browser) !== undefined;
  };

  /**
   * For whatever a wrong code or password can be tried at. Only what fails stays counted. All phones of a dormitory or a carrier may have one
   * address: whoever guesses there keeps out neither those who have just got a code, nor a browser in which the account has been logged in.
   */
  const guess = async <Result>(
    visitor: Visitor,
    { address = '', event }: { address?: string | undefined; event?: CodeEvent },
    attempt: (network: string) => Result | Promise<Result>,
  ): Promise<Result> => {
    const { network } = visitor;
    // Counted before the attempt, so that tries still running are counted as well. The second
    // argument marks a visitor who has a code waiting for this address, event and network, or
    // whose browser the account has used before.
    guesses.count(network, (event && codes.awaits(address, event, network)) || isKnown(visitor, address));
    const result = await attempt(network);
    // Reached only if the attempt did not throw. A result of undefined is no failure here and is
    // forgiven too.
    guesses.forgive(network);
    return result;
  };

  api.post(
    '/sms/send',
    {
      config: { guests: true, invalidText: '请输入正确的手机号' },
      schema: { body: Type.Object({ mobile: Mobile, event: Type.Enum(codeEvents) }) },
    },
    async (request, reply) => {
      const { mobile, event } = request.body;
      // Called for every event, even where only the cookie it sets matters, so that the browser
      // already has its mark when the code is typed in.
      const visitor = visitorOf(request, reply);
      // All other purposes tell whether the number is registered.
      if (event !== 'mobilelogin') guesses.count(visitor.network, isKnown(visitor, mobile));
      const owner = accounts.idOfMobile(mobile);
      // A password can be reset only where there is an account; `mobilelogin` goes through with or
      // without one.
      if (event === 'resetpwd' && !owner) throw new Refusal('该手机号还没有注册账号');
      // The route is open to guests, so these two purposes must check the login themselves. For
      // `changepwd` the number has to be the learner's own; for `bind` it may be free or already
      // theirs.
      if (event === 'changepwd' || event === 'bind') {
        if (!request.learner.id) throw loggedOut();
        if (event === 'changepwd' && owner !== request.learner.id)
          throw new Refusal('该手机号不是当前账号绑定的手机号');
        if (event === 'bind' && owner && owner !== request.learner.id) throw new Refusal('该手机号已绑定其他账号');
      }
      await sendCode(request, { channel: 'sms', to: mobile }, (network) => codes.issue(mobile, event, network));
    },
  );

  api.post(
    '/user/mobilelogin',
    {
      config: { guests: true, invalidText: '请输入手机号和6位数字验证码' },
      schema: { body: Type.Object({ mobile: Mobile, captcha: Captcha }) },
    },
    async (request, reply) => {
      const visitor = visitorOf(request, reply);
      // The network goes along with number and code, as it did when the code was issued.
      const id = await guess(visitor, { address: request.body.mobile, event: 'mobilelogin' }, (network) =>
        accounts.forMobile({ ...request.body, network }, visitor.browser),
      );
      return begin(visitor, id, 'mobile');
    },
  );

  api.post(
    '/user/login',
    {
      config: { guests: true, invalidText: 'Invalid parameters' },
      schema: {
        body: Type.Object({ account: Mobile, password: Type.String({ minLength: 1, maxLength: 30 }) }),
      },
    },
    async (request, reply) => {
      const { account, password } = request.body;
      const visitor = visitorOf(request, reply);
      // A function and not a value, so that the socket is looked at whenever `forPassword` asks,
      // not just once at the start.
      const hasHungUp = () => request.raw.socket.destroyed;
      // No event is given, because no code is involved: only a browser known to the account sets
      // this visitor apart.
      const id = await guess(visitor, { address: account }, () =>
        accounts.forPassword(account, password, visitor, hasHungUp),
      );
      // Undefined means that the password was not judged for lack of a turn. The refusal is thrown
      // outside `guess`, so it costs the learner no try.
      if (id === undefined) throw new Refusal(BUSY);
      return begin(visitor, id, 'password');
    },
  );

  // For learners who are not logged in: the code alone proves the number. No session is begun
  // here, so a login has to follow.
  api.post(
    '/user/resetpwd',
    {
      config: { guests: true, invalidText: '请检查手机号、验证码和新密码' },
      schema: { body: Type.Object({ mobile: Mobile, captcha: Captcha, newpassword: NewPassword }) },
    },
    async (request, reply) =>
      guess(visitorOf(request, reply), { address: request.body.mobile, event: 'resetpwd' }, (network) =>
        accounts.setPassword({ ...request.body, network }, 'resetpwd', request.body.newpassword),
      ),
  );

  api.post(
    '/user/setpwd',
    {
      config: { invalidText: '请检查验证码和新密码' },
      schema: { body: Type.Object({ captcha: Captcha, newpassword: NewPassword }) },
    },
    async (request, reply) => {
      const { captcha, newpassword } = request.body;
      // The number is read from the account and not from the request, so a code sent to some other
      // phone cannot serve here.
      const mobile = accounts.mobileOf(request.learner.id);
      if (!mobile) throw new Refusal('mobile_not_bound');
      await guess(visitorOf(request, reply), { address: mobile, event: 'changepwd' }, (network) =>
        accounts.setPassword({ mobile, captcha, network }, 'changepwd', newpassword),
      );
    },
  );

  api.post(
    '/user/bindphone',
    {
      config: { invalidText: '请输入手机号和6位数字验证码' },
      schema: { body: Type.Object({ phone: Mobile, code: Captcha }) },
    },
    async (request, reply) => {
      // Renamed to the keys under which a proven number is handed on.
      const { phone: mobile, code: captcha } = request.body;
      await guess(visitorOf(request, reply), { address: mobile, event: 'bind' }, (network) =>
        accounts.bindMobile(request.learner.id, { mobile, captcha, network }),
      );
    },
  );

  api.post(
    '/ems/send',
    {
      config: { invalidText: '请输入正确的邮箱地址' },
      schema: { body: Type.Object({ email: Email, event: Type.Literal(EMAIL_EVENT) }) },
    },
    async (request) => {
      // The answer tells whether the address is taken.
      guesses.count(networkOf(request));
      const { email } = request.body;
      // The code is issued for this learner as well as for the address, and `/user/changeemail`
      // passes the same learner id.
      await sendCode(request, { channel: 'email', to: email }, (network) =>
        emails.issueCode(request.learner.id, email, network),
      );
    },
  );

  api.post(
    '/user/changeemail',
    {
      config: { invalidText: '请输入邮箱地址和6位数字验证码' },
      schema: { body: Type.Object({ email: Email, captcha: Captcha }) },
    },
    async (request, reply) => {
      const { email, captcha } = request.body;
      await guess(visitorOf(request, reply), { address: email.toLowerCase(), event: EMAIL_EVENT }, (network) =>
        emails.change(request.learner.id, email, { captcha, network }),
      );
    },
  );

  api.post(
    '/user/wechatlogin',
    {
      config: { guests: true },
      schema: {
        body: Type.Object({
          code: WechatCode,
          mobile: Type.Optional(Mobile),
          captcha: Type.Optional(Captcha),
        }),
      },
    },
    async (request, reply): Promise<LoginAnswer | BindRequired> => {
      const { code, mobile, captcha } = request.body;
      const visitor = visitorOf(request, reply);
      // Number and code count only together; one without the other is treated as neither. The
      // event is `mobilelogin`, so a code asked for to log in by phone also serves to link WeChat.
      const id = await guess(visitor, { address: mobile, event: 'mobilelogin' }, (network) =>
        thirdAccounts.forWechat(code, mobile && captcha ? { mobile, captcha, network } : undefined),
      );
      // Without an id the client is told to ask for a number and call again with a proof. That
      // first answer is no failed try.
      return id ? begin(visitor, id, 'wechat') : { bind_required: 1 };
    },
  );

  api.post('/user/bindwechat', { schema: { body: Type.Object({ code: WechatCode }) } }, async ({ body, learner }) =>
    thirdAccounts.bindWechat(learner.id, body.code),
  );

  api.post('/user/unbindwechat', async ({ learner }) => thirdAccounts.unbindWechat(learner.id));

  // The network stands as the address by which challenges are limited.
  api.post('/user/applechallenge', { config: { guests: true } }, async (request) =>
    thirdAccounts.challengeApple(networkOf(request)),
  );

  api.post(
    '/user/applelogin',
    {
      config: { guests: true, invalidText: 'invalid_apple_identity' },
      schema: {
        body: Type.Object({
          challenge_id: Type.String({ maxLength: 64 }),
          identity_token: Type.String({ maxLength: 16_384 }),
        }),
      },
    },
    async (request, reply) => {
      const { challenge_id: challenge, identity_token: token } = request.body;
      // Not wrapped in `guess`: every try uses up a challenge, and `challengeApple` limits how
      // many a network gets.
      return begin(visitorOf(request, reply), await thirdAccounts.forApple(challenge, token), 'apple');
    },
  );

  // Ends the session of this request alone; other devices stay logged in.
  api.post('/user/logout', async ({ learner }) => void sessions.end(learner.id, learner.sessionId, 'logout'));

  api.get('/user/index', async ({ learner }): Promise<UserIndexAnswer> => ({
    userinfo: profiles.record(learner.id),
    third: { wechat_bound: thirdAccounts.isBound(learner.id, 'wechat') ? 1 : 0 },
  }));

  // All fields are required, so a client sends the whole profile even to change one of them. An
  // empty birthday is accepted beside a full date.
  api.post(
    '/user/profile',
    {
      config: { invalidText: '资料填写有误，请检查后重试' },
      schema: {
        body: Type.Object({
          nickname: Type.String({ pattern: '\\S', maxLength: 20 }),
          bio: Type.String({ maxLength: 50 }),
          learning_goal: Type.String({ maxLength: 40 }),
          avatar: Type.String({ maxLength: 2048 }),
          gender: Type.Enum([0, 1, 2]),
          birthday: Type.Union([Type.Literal(''), Type.String({ format: 'date' })]),
        }),
      },
    },
    async ({ body, learner }) => accounts.updateProfile(learner.id, body),
  );

  api.get('/user/stats', async ({ learner }) => profiles.stats(learner.id));

  api.get('/user/todayTask', async ({ learner }) => profiles.todayTask(learner.id));

  api.get('/user/devices', async ({ learner }) => ({ list: sessions.devices(learner) }));

  // The id is matched together with the learner's own, so naming another learner's session changes
  // nothing and raises no error.
  api.post('/user/kickDevice', { schema: { body: Type.Object({ id: Type.Integer() }) } }, async ({ body, learner }) =>
    sessions.end(learner.id, body.id, 'kicked'),
  );

  api.get('/user/loginLog', { schema: { querystring: Type.Object(pageQuery) } }, async ({ learner, query }) =>
    sessions.log(learner.id, sliceOf(query)),
  );
};
