import { createHash, randomBytes, randomInt, timingSafeEqual } from 'node:crypto';
import { seconds, type Clock } from '../clock';
import type { Db } from '../database/database';
import { siteOf } from '../http/network';
import { Refusal } from '../http/refusal';
import type { Sessions } from './sessions';
import type { WrongTries } from './wrongTries';

export const codeEvents = ['mobilelogin', 'resetpwd', 'changepwd', 'bind'] as const;

/** The one purpose whose codes go to an e-mail address, which then stands in the place of the number. */
export const EMAIL_EVENT = 'changeemail';

export type CodeEvent = (typeof codeEvents)[number] | typeof EMAIL_EVENT;

const VALID_SECONDS = 300;
const PAUSE_SECONDS = 60;
const HOUR_SECONDS = 3600;
const MAX_PER_NUMBER_AND_HOUR = 10;
/** Of those, one network alone gets no more: a stranger could use up all and leave the owner none. */
const MAX_FROM_ONE_NETWORK = 5;
/** A school or a carrier is one network: a second hundred is kept for those who have logged in there before. */
const MAX_PER_NETWORK_AND_HOUR = 100;
/** Once so many went to an IPv6 site, its numbers without an account get no more. The phones of a carrier share one by the thousand. */
const MAX_PER_SITE_AND_HOUR = 250;
/** Of all codes that the server sends. The rest is kept for numbers that have an account. */
const SHARE_OF_NEW_NUMBERS = 0.8;

interface CodeRow {
  id: number;
  salt: Buffer;
  code_hash: Buffer;
  address: string;
  used: number;
  createtime: number;
}

/** A mobile number together with the code that was sent to it, and the network of the visitor who knows both. */
export interface ProvenMobile {
  mobile: string;
  captcha: string;
  network: string;
}

interface Issued {
  code: string;
  /** For one that could not be sent: it counts for nothing, and the next need not wait. */
  withdraw(): void;
}

export const codeMessage = (code: string): string => `【Varnelo】验证码 ${code}，5 分钟内有效。请勿告诉他人。`;

/** Six-digit codes that prove a mobile number. Each belongs to one number and one purpose, and the newest one alone counts. */
export class Codes {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly wrongTries: WrongTries,
    private readonly sessions: Sessions,
    /** Each may cost the operator money. */
    private readonly mostAnHour: number,
  ) {}

  issue(mobile: string, event: CodeEvent, network: string): Issued {
    const now = seconds(this.clock);
    // Some lie in the future when a wrong clock was set right.
    this.db.prepare('DELETE FROM one_time_code WHERE createtime <= ? OR createtime > ?').run(now - HOUR_SECONDS, now);
    const last = this.#newest(mobile, event);
    const wait = last ? last.createtime + PAUSE_SECONDS - now : 0;
    if (wait > 0) throw new Refusal(`发送过于频繁，请 ${wait} 秒后再试`);
    const lately = this.db
      .prepare<object, { number: number; own: number; network: number; site: number; total: number }>(
        `SELECT COUNT(*) FILTER (WHERE mobile = @mobile) AS number,
           COUNT(*) FILTER (WHERE mobile = @mobile AND address = @network) AS own,
           COUNT(*) FILTER (WHERE address = @network) AS network,
           COUNT(*) FILTER (WHERE address GLOB @site) AS site, COUNT(*) AS total FROM one_time_code`,
      )
      .get({ mobile, network, site: siteOf(network) })!;
    const owner = this.db.prepare<[string], number>('SELECT id FROM user WHERE mobile = ?').pluck().get(mobile);
    const isFamiliar = owner !== undefined && this.sessions.hasBegunIn(owner, network);
    const forNewNumbers = Math.ceil(this.mostAnHour * SHARE_OF_NEW_NUMBERS);
    if (
      lately.own >= (isFamiliar ? MAX_PER_NUMBER_AND_HOUR : MAX_FROM_ONE_NETWORK) ||
      (lately.number >= MAX_PER_NUMBER_AND_HOUR && !isFamiliar) ||
      lately.network >= MAX_PER_NETWORK_AND_HOUR * (isFamiliar ? 2 : 1) ||
      (lately.site >= MAX_PER_SITE_AND_HOUR && owner === undefined) ||
      lately.total >= (owner === undefined ? forNewNumbers : this.mostAnHour)
    ) {
      throw new Refusal('发送次数过多，请一小时后再试');
    }
    const total = lately.total + 1;
    if (total === this.mostAnHour) console.error(`${total} login codes were sent within an hour: no more for now.`);
    else if (total === forNewNumbers)
      console.error(`${total} login codes were sent within an hour: for now no more to numbers without an account.`);

    const code = String(randomInt(1_000_000)).padStart(6, '0');
    const salt = randomBytes(16);
    const { lastInsertRowid: id } = this.db
      .prepare(
        'INSERT INTO one_time_code (mobile, event, salt, code_hash, address, createtime) VALUES (?, ?, ?, ?, ?, ?)',
      )
      .run(mobile, event, salt, hashOf(code, salt), network, now);
    return { code, withdraw: () => void this.db.prepare('DELETE FROM one_time_code WHERE id = ?').run(id) };
  }

  /**
   * Refuses a wrong, used or old code and counts the try, whatever the caller does afterwards. Gives what marks the code as used; call it in the
   * transaction that the code was needed for, so that a failed change doesn't cost the learner the code. With `mayRepeat` a used one counts again,
   * as its work may be done but the answer lost: what marks it then says that it was used before.
   */
  check({ mobile, captcha, network }: ProvenMobile, event: CodeEvent, mayRepeat = false): () => boolean {
    const row = this.#newest(mobile, event);
    const secret = { kind: 'code', id: row?.id ?? 0 } as const;
    if (
      !row ||
      (row.used && !mayRepeat) ||
      row.createtime + VALID_SECONDS <= seconds(this.clock) ||
      this.wrongTries.areUsedUp(secret, network, () => network === row.address)
    ) {
      throw new Refusal('验证码已失效，请重新获取');
    }
    if (!timingSafeEqual(hashOf(captcha, row.salt), row.code_hash)) {
      this.wrongTries.count(secret, network);
      throw new Refusal('验证码错误，请重新输入');
    }
    return () => {
      this.db.prepare('UPDATE one_time_code SET used = 1 WHERE id = ?').run(row.id);
      return Boolean(row.used);
    };
  }

  /** Whether this network has asked for the code, and nobody has typed a wrong one since. */
  awaits(mobile: string, event: CodeEvent, network: string): boolean {
    const row = this.#newest(mobile, event);
    return row?.address === network && this.wrongTries.isUntried({ kind: 'code', id: row.id });
  }

  #newest(mobile: string, event: CodeEvent): CodeRow | undefined {
    return this.db
      .prepare<unknown[], CodeRow>(
        `SELECT id, salt, code_hash, address, used, createtime FROM one_time_code
         WHERE mobile = ? AND event = ? AND createtime <= ? ORDER BY id DESC LIMIT 1`,
      )
      .get(mobile, event, seconds(this.clock));
  }
}

const hashOf = (code: string, salt: Buffer): Buffer => createHash('sha256').update(salt).update(code).digest();
