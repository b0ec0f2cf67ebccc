import { createHash, randomBytes, randomInt, timingSafeEqual } from 'node:crypto';
import { seconds, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import { Refusal } from '../http/refusal';

export const codeEvents = ['mobilelogin', 'resetpwd', 'changepwd', 'bind'] as const;

/** The one purpose whose codes go to an e-mail address, which then stands in the place of the number. */
export const EMAIL_EVENT = 'changeemail';

export type CodeEvent = (typeof codeEvents)[number] | typeof EMAIL_EVENT;

const VALID_SECONDS = 300;
const PAUSE_SECONDS = 60;
const MAX_TRIES = 5;
const HOUR_SECONDS = 3600;
const MAX_PER_NUMBER_AND_HOUR = 10;
const MAX_PER_ADDRESS_AND_HOUR = 100;

interface CodeRow {
  id: number;
  salt: Buffer;
  code_hash: Buffer;
  tries: number;
  used: number;
  createtime: number;
}

export const codeMessage = (code: string): string => `【Varnelo】验证码 ${code}，5 分钟内有效。请勿告诉他人。`;

/** Six-digit codes that prove a mobile number. Each belongs to one number and one purpose, and the newest one alone counts. */
export class Codes {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
  ) {}

  issue(mobile: string, event: CodeEvent, address: string): string {
    const now = seconds(this.clock);
    const last = this.#newest(mobile, event);
    const wait = last ? last.createtime + PAUSE_SECONDS - now : 0;
    if (wait > 0) throw new Refusal(`发送过于频繁，请 ${wait} 秒后再试`);
    const lately = this.db
      .prepare<unknown[], { number: number; address: number }>(
        `SELECT COUNT(*) FILTER (WHERE mobile = ?) AS number, COUNT(*) FILTER (WHERE address = ?) AS address
         FROM one_time_code WHERE createtime > ?`,
      )
      .get(mobile, address, now - HOUR_SECONDS)!;
    if (lately.number >= MAX_PER_NUMBER_AND_HOUR || lately.address >= MAX_PER_ADDRESS_AND_HOUR) {
      throw new Refusal('发送次数过多，请一小时后再试');
    }

    const code = String(randomInt(1_000_000)).padStart(6, '0');
    const salt = randomBytes(16);
    inTransaction(this.db, () => {
      this.db.prepare('DELETE FROM one_time_code WHERE createtime <= ?').run(now - HOUR_SECONDS);
      this.db
        .prepare(
          'INSERT INTO one_time_code (mobile, event, salt, code_hash, address, createtime) VALUES (?, ?, ?, ?, ?, ?)',
        )
        .run(mobile, event, salt, hashOf(code, salt), address, now);
    });
    return code;
  }

  /**
   * Refuses a wrong, used or old code and counts the try, whatever the caller does afterwards. Gives what marks the code as used; call it in the
   * transaction that the code was needed for, so that a failed change doesn't cost the learner the code.
   */
  check(mobile: string, event: CodeEvent, code: string): () => void {
    const row = this.#newest(mobile, event);
    if (!row || row.used || row.tries >= MAX_TRIES || row.createtime + VALID_SECONDS <= seconds(this.clock)) {
      throw new Refusal('验证码已失效，请重新获取');
    }
    if (!timingSafeEqual(hashOf(code, row.salt), row.code_hash)) {
      this.db.prepare('UPDATE one_time_code SET tries = tries + 1 WHERE id = ?').run(row.id);
      throw new Refusal('验证码错误，请重新输入');
    }
    return () => {
      this.db.prepare('UPDATE one_time_code SET used = 1 WHERE id = ?').run(row.id);
    };
  }

  #newest(mobile: string, event: CodeEvent): CodeRow | undefined {
    return this.db
      .prepare<unknown[], CodeRow>(
        `SELECT id, salt, code_hash, tries, used, createtime FROM one_time_code
         WHERE mobile = ? AND event = ? ORDER BY id DESC LIMIT 1`,
      )
      .get(mobile, event);
  }
}

const hashOf = (code: string, salt: Buffer): Buffer => createHash('sha256').update(salt).update(code).digest();
