/*
 * Links WeChat and Apple identities to accounts and finds the account at login. The provider's
 * answer is awaited first; only then does a synchronous transaction look up the link and write it,
 * so no other request comes between the two. An unknown WeChat user needs a proven number of an
 * existing account, whereas an unknown Apple identity gets an account at once. Apple logins take
 * two calls: `challengeApple` hands out a nonce, and `forApple` accepts a token that carries it.
 */
import type { AppleChallenge } from '../../contract/account';
import { randomBytes } from 'node:crypto';
import { jwtVerify } from 'jose';
import { seconds, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import { Refusal } from '../http/refusal';
import type { IdentityProviders } from '../identity/providers';
import type { Accounts } from './accounts';
import type { Codes, ProvenMobile } from './codes';

type Provider = 'wechat' | 'apple';

/**
 * A challenge made at second 1000 serves until 1299 and is refused from 1300 on.
 */
const CHALLENGE_VALID_SECONDS = 300;
/**
 * Also the age at which challenges are deleted. It must not fall below the time they are valid, or
 * usable ones would vanish, and the count needs the rows of the whole window.
 */
const RATE_WINDOW_SECONDS = 600;
const MAX_CHALLENGES_PER_ADDRESS = 30;

/** Logins through WeChat and Apple, and the accounts they belong to. */
export class ThirdAccounts {
  readonly #bound;

  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly accounts: Accounts,
    private readonly codes: Codes,
    private readonly providers: IdentityProviders,
  ) {
    this.#bound = db.prepare<[number, Provider]>('SELECT 1 FROM third_account WHERE user_id = ? AND provider = ?');
  }

  /** Nothing where the WeChat user is new here: a proven number then tells which account is theirs. */
  async forWechat(code: string, proof?: ProvenMobile): Promise<number | undefined> {
    const subject = await this.#wechatSubject(code, '微信登录失败，请重试');
    const known = this.#userOf('wechat', subject);
    if (known) {
      // A linked identity does not get round a lock on the account.
      this.accounts.refuseIfLocked(known);
      return known;
    }
    if (!proof) return undefined;
    // Checking does not spend the code; the function it returns does. It is called inside the
    // transaction after the last refusal, so a refused learner can use the code again.
    const useCode = this.codes.check(proof, 'mobilelogin');
    return inTransaction(this.db, () => {
      const id = this.accounts.idOfMobile(proof.mobile);
      // The code stays good: the learner goes on to log in, and thereby register, with the same number.
      if (!id) throw new Refusal('need_mobile_account');
      this.accounts.refuseIfLocked(id);
      // An account holds at most one WeChat identity, and a second one is refused rather than put
      // in place of the first.
      if (this.isBound(id, 'wechat')) throw new Refusal('该手机号已绑定其他微信');
      useCode();
      this.#bind(id, 'wechat', subject);
      return id;
    });
  }

  async bindWechat(id: number, code: string): Promise<void> {
    const subject = await this.#wechatSubject(code, '微信绑定失败，请重试');
    inTransaction(this.db, () => {
      const owner = this.#userOf('wechat', subject);
      // Binding the same WeChat once more is no error, so a repeated request does no harm.
      if (owner === id) return;
      if (owner) throw new Refusal('该微信已绑定其他账号');
      if (this.isBound(id, 'wechat')) throw new Refusal('当前账号已绑定其他微信');
      this.#bind(id, 'wechat', subject);
    });
  }

  /**
   * Without a link nothing happens. Afterwards this WeChat counts as new, and `forWechat` asks for
   * a proven number again.
   */
  unbindWechat(id: number): void {
    this.db.prepare("DELETE FROM third_account WHERE provider = 'wechat' AND user_id = ?").run(id);
  }

  isBound(id: number, provider: Provider): boolean {
    return !!this.#bound.get(id, provider);
  }

  challengeApple(address: string): AppleChallenge {
    if (!this.providers.apple) throw new Refusal('apple_service_unavailable');
    const now = seconds(this.clock);
    const lately = this.db
      .prepare('SELECT COUNT(*) FROM apple_challenge WHERE address = ? AND createtime > ?')
      .pluck()
      .get(address, now - RATE_WINDOW_SECONDS) as number;
    // The count leaves out the challenge now asked for: with 29 the thirtieth is still made, with
    // 30 the next is refused.
    if (lately >= MAX_CHALLENGES_PER_ADDRESS) throw new Refusal('apple_rate_limited');

    const id = randomBytes(16).toString('hex');
    const nonce = randomBytes(32).toString('hex');
    inTransaction(this.db, () => {
      // Clears the old rows of all addresses, not just this one. These are exactly the rows that
      // the count above no longer sees.
      this.db.prepare('DELETE FROM apple_challenge WHERE createtime <= ?').run(now - RATE_WINDOW_SECONDS);
      this.db
        .prepare('INSERT INTO apple_challenge (id, nonce, address, createtime) VALUES (?, ?, ?, ?)')
        .run(id, nonce, address, now);
    });
    return { challenge_id: id, nonce };
  }

  /** The account of an Apple identity; its first login creates one. */
  async forApple(challengeId: string, identityToken: string): Promise<number> {
    // Stands before the challenge is used up, so that a missing provider costs none.
    if (!this.providers.apple) throw new Refusal('apple_service_unavailable');
    // Used up before the token is looked at, so that one challenge never serves two tries.
    const nonce = this.db
      .prepare('UPDATE apple_challenge SET used = 1 WHERE id = ? AND used = 0 AND createtime > ? RETURNING nonce')
      .pluck()
      .get(challengeId, seconds(this.clock) - CHALLENGE_VALID_SECONDS) as string | undefined;
    // Unknown, used and too old are not told apart; in each case the client has to fetch a new
    // challenge.
    if (!nonce) throw new Refusal('apple_challenge_expired');

    const subject = await this.#appleSubject(identityToken, nonce);
    return inTransaction(this.db, () => {
      // Looked up after the await, inside the transaction: of two first logins at once, the second
      // finds the account that the first has made.
      const known = this.#userOf('apple', subject);
      if (known) {
        this.accounts.refuseIfLocked(known, 'apple_account_locked');
        return known;
      }
      // Made in one transaction with its link, so that no account is left behind that nobody can
      // enter.
      const id = this.accounts.create(null);
      this.#bind(id, 'apple', subject);
      return id;
    });
  }

  async #wechatSubject(code: string, failure: string): Promise<string> {
    // Where WeChat is not set up this is undefined and ends in the same refusal as a code that is
    // not accepted.
    const subject = await this.providers.wechat?.redeem(code);
    if (!subject) throw new Refusal(failure);
    return subject;
  }

  async #appleSubject(identityToken: string, nonce: string): Promise<string> {
    // Relies on `forApple` having checked that the provider is there.
    const { issuer, audience, publicKey } = this.providers.apple!;
    try {
      // Checks signature, issuer, audience and expiry, the last against the injected clock and not
      // the system's.
      const { payload } = await jwtVerify(identityToken, publicKey, {
        issuer,
        audience,
        algorithms: ['ES256', 'RS256'],
        requiredClaims: ['sub', 'exp'],
        currentDate: new Date(this.clock.now()),
      });
      // The nonce ties the token to the challenge just used; a valid token with another nonce
      // falls through to the refusal below.
      if (payload['nonce'] === nonce && payload.sub) return payload.sub;
    } catch {
      // Whatever is wrong with a token, the learner can only try again.
    }
    throw new Refusal('invalid_apple_identity');
  }

  #userOf(provider: Provider, subject: string): number | undefined {
    return this.db
      .prepare('SELECT user_id FROM third_account WHERE provider = ? AND subject = ?')
      .pluck()
      .get(provider, subject) as number | undefined;
  }

  /**
   * Callers run it within their transaction and have looked for an existing link before; it
   * replaces none.
   */
  #bind(id: number, provider: Provider, subject: string): void {
    this.db
      .prepare('INSERT INTO third_account (provider, subject, user_id, createtime) VALUES (?, ?, ?, ?)')
      .run(provider, subject, id, seconds(this.clock));
  }
}
