import { createHash, randomBytes } from 'node:crypto';
import type { DeviceSession, LoginLogEntry, LoginType } from '../../contract/account';
import { seconds, type Clock } from '../clock';
import type { Asides } from '../database/asides';
import type { Db } from '../database/database';
import { networkOf } from '../http/network';
import type { Slice } from '../http/paging';
import { loggedOut } from '../http/refusal';

export interface Learner {
  id: number;
  sessionId: number;
}

interface Login {
  type: LoginType;
  device: string;
  ip: string;
  /** As `visitorOf` tells it. */
  browser?: string;
}

/** What the device hears that was signed out, at its next request. */
const endTexts = {
  logout: '请先登录',
  kicked: '该设备已被下线，请重新登录',
  password: '密码已修改，请重新登录',
  locked: '账号已被锁定，请联系客服',
} as const;

type EndReason = keyof typeof endTexts;

const UNUSED_SECONDS = 180 * 86_400;
const SEEN_STEP_SECONDS = 86_400;

const HOUR_SECONDS = 3600;
const MOST_AN_HOUR = 20;

/** Logins, one a device. Of a token only the hash is kept: who reads the database cannot log in with it. */
export class Sessions {
  readonly #byToken;
  readonly #seen;

  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly asides: Asides,
  ) {
    this.#byToken = db.prepare<
      [Buffer],
      { id: number; user_id: number; seen_at: number; end_reason: EndReason | null }
    >(
      // An account that is let in again is not locked, but its devices are signed out.
      `SELECT id, user_id, seen_at,
         IIF(end_reason = 'locked' AND NOT (SELECT locked FROM user WHERE id = user_id), 'logout', end_reason) AS end_reason
       FROM session WHERE token_hash = ?`,
    );
    this.#seen = db.prepare('UPDATE session SET seen_at = ? WHERE id = ?');
  }

  /** Begins a login and gives its token, which is told only this once. */
  begin(userId: number, { type, device, ip, browser = '' }: Login): string {
    const token = randomBytes(32).toString('base64url');
    const now = seconds(this.clock);
    this.db
      .prepare(
        `INSERT INTO session (user_id, token_hash, login_type, device, ip, browser, createtime, seen_at)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
      )
      .run(userId, hashOf(token), type, device, ip, browser, now, now);
    return token;
  }

  resolve(token: string): Learner {
    const session = this.#byToken.get(hashOf(token));
    if (!session) throw loggedOut();
    if (session.end_reason) throw loggedOut(endTexts[session.end_reason]);
    const now = seconds(this.clock);
    if (now - session.seen_at > UNUSED_SECONDS) throw loggedOut('登录已过期，请重新登录');
    if (now - session.seen_at > SEEN_STEP_SECONDS) this.asides.make(() => this.#seen.run(now, session.id));
    return { id: session.user_id, sessionId: session.id };
  }

  /** Ends one login of this learner, unless it has ended before. */
  end(userId: number, sessionId: number, reason: EndReason): void {
    this.db
      .prepare('UPDATE session SET end_reason = ? WHERE id = ? AND user_id = ? AND end_reason IS NULL')
      .run(reason, sessionId, userId);
  }

  endAll(userId: number, reason: EndReason): void {
    this.db.prepare('UPDATE session SET end_reason = ? WHERE user_id = ? AND end_reason IS NULL').run(reason, userId);
  }

  /** Whether this learner has logged in far more often within the last hour than anybody needs to. */
  areTooMany(userId: number): boolean {
    const earlier = this.db
      .prepare<unknown[], number>('SELECT createtime FROM session WHERE user_id = ? ORDER BY id DESC LIMIT 1 OFFSET ?')
      .pluck()
      .get(userId, MOST_AN_HOUR - 1);
    return earlier !== undefined && earlier > seconds(this.clock) - HOUR_SECONDS;
  }

  /** Whether this learner has ever logged in there. */
  hasBegunIn(userId: number, network: string): boolean {
    const addresses = this.db.prepare<[number], string>('SELECT DISTINCT ip FROM session WHERE user_id = ?').pluck();
    return addresses.all(userId).some((ip) => networkOf({ ip }) === network);
  }

  /** This learner's last login in a browser; nothing where there has never been one. */
  lastIn(userId: number, browser: string): { id: number; isOpen: boolean } | undefined {
    const last = this.db
      .prepare<unknown[], { id: number; end_reason: EndReason | null }>(
        'SELECT id, end_reason FROM session WHERE user_id = ? AND browser = ? ORDER BY id DESC LIMIT 1',
      )
      .get(userId, browser);
    return last && { id: last.id, isOpen: last.end_reason === null };
  }

  devices(learner: Learner): DeviceSession[] {
    return this.db
      .prepare<unknown[], DeviceSession>(
        `SELECT id, device, ip, createtime, id = ? AS is_current FROM session
         WHERE user_id = ? AND end_reason IS NULL AND seen_at >= ?
         ORDER BY is_current DESC, id DESC`,
      )
      .all(learner.sessionId, learner.id, seconds(this.clock) - UNUSED_SECONDS);
  }

  log(userId: number, { limit, offset }: Slice): { list: LoginLogEntry[]; total: number } {
    return {
      list: this.db
        .prepare<unknown[], LoginLogEntry>(
          'SELECT id, device, ip, login_type, createtime FROM session WHERE user_id = ? ORDER BY id DESC LIMIT ? OFFSET ?',
        )
        .all(userId, limit, offset),
      total: this.db.prepare('SELECT COUNT(*) FROM session WHERE user_id = ?').pluck().get(userId) as number,
    };
  }
}

const hashOf = (token: string): Buffer => createHash('sha256').update(token).digest();
