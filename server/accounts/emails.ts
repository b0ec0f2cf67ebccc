import { seconds, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import { Refusal } from '../http/refusal';
import { type Codes, EMAIL_EVENT, type ProvenMobile } from './codes';

/** Such as `l***@example.com`. */
export const maskEmail = (email: string): string => email.replace(/^(.)[^@]*/u, '$1***');

/** E-mail addresses of accounts. They are kept in lower case, so that one belongs to one account however it is typed. */
export class Emails {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly codes: Codes,
  ) {}

  /** The code that proves this address. */
  issueCode(userId: number, email: string, network: string): ReturnType<Codes['issue']> {
    this.#refuseTaken(userId, email.toLowerCase());
    return this.codes.issue(email.toLowerCase(), EMAIL_EVENT, network);
  }

  /** As with a number, the address that the account has is not proven again. */
  change(userId: number, typed: string, proof: Omit<ProvenMobile, 'mobile'>): void {
    const email = typed.toLowerCase();
    if (this.db.prepare('SELECT 1 FROM user WHERE id = ? AND email = ?').get(userId, email)) return;
    const useCode = this.codes.check({ ...proof, mobile: email }, EMAIL_EVENT);
    inTransaction(this.db, () => {
      this.#refuseTaken(userId, email);
      useCode();
      this.db.prepare('UPDATE user SET email = ?, updatetime = ? WHERE id = ?').run(email, seconds(this.clock), userId);
    });
  }

  #refuseTaken(userId: number, email: string): void {
    const taken = this.db.prepare('SELECT 1 FROM user WHERE email = ? AND id <> ?').get(email, userId);
    if (taken) throw new Refusal('该邮箱已绑定其他账号');
  }
}
