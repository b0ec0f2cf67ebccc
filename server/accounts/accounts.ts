import { randomInt } from 'node:crypto';
import type { UserInfo } from '../../contract/account';
import { seconds, type Clock } from '../clock';
import { holding, patternOf } from '../community/posts';
import { inTransaction, type Db } from '../database/database';
import { Refusal } from '../http/refusal';
import type { CodeEvent, Codes, ProvenMobile } from './codes';
import { maskEmail } from './emails';
import { checkedNickname } from './nickname';
import { hashPassword, isPassword } from './passwords';
import type { Uploads } from '../uploads/uploads';
import { Turns } from '../workroom/turns';
import type { Sessions } from './sessions';
import { type Face, TakenAway } from './takenAway';
import type { Visitor } from './visitor';
import type { WrongTries } from './wrongTries';

interface UserRow {
  id: number;
  mobile: string | null;
  email: string | null;
  password: string | null;
  locked: number;
  nickname: string;
  avatar: string;
  bio: string;
  learning_goal: string;
  gender: 0 | 1 | 2;
  birthday: string;
  updatetime: number;
}

interface Profile {
  nickname: string;
  avatar: string;
  bio: string;
  learning_goal: string;
  gender: 0 | 1 | 2;
  birthday: string;
}

/** Each hash holds one of the four threads that read all files, for a tenth of a second. */
const HASHES_AT_ONCE = 2;
/** A school may log in at the same moment. The last one waits for ten seconds, and a phone for thirty. */
const LONGEST_LINE = 200;

const ACCOUNT_LOCKED = '账号已被锁定，请联系客服';

export class Accounts {
  readonly #byId;
  readonly #byMobile;
  readonly #takenAway: TakenAway;
  readonly #creationListeners: ((userId: number) => void)[] = [];
  readonly #hashing = new Turns(HASHES_AT_ONCE, LONGEST_LINE);

  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly codes: Codes,
    private readonly sessions: Sessions,
    private readonly uploads: Uploads,
    private readonly wrongTries: WrongTries,
  ) {
    this.#takenAway = new TakenAway(db);
    this.#byId = db.prepare<[number], UserRow>('SELECT * FROM user WHERE id = ?');
    this.#byMobile = db.prepare<[string], UserRow>('SELECT * FROM user WHERE mobile = ?');
  }

  userInfo(id: number): UserInfo {
    const user = this.#byId.get(id)!;
    const mobile = user.mobile ?? '';
    const masked = mobile.replace(/^(\d{3})\d{4}/, '$1****');
    return {
      id,
      user_id: id,
      username: masked || user.nickname,
      nickname: user.nickname,
      avatar: user.avatar,
      avatar_full: user.avatar,
      mobile,
      mobile_masked: masked,
      email: user.email ?? '',
      email_masked: maskEmail(user.email ?? ''),
      has_password: user.password ? 1 : 0,
      bio: user.bio,
      learning_goal: user.learning_goal,
      gender: user.gender,
      birthday: user.birthday,
      updatetime: user.updatetime,
    };
  }

  /** The account of a proven number; the first login creates it. A browser that is logged in may use the code again for the same login. */
  forMobile(proof: ProvenMobile, browser: string): number {
    const known = this.idOfMobile(proof.mobile) ?? 0;
    const last = this.sessions.lastIn(known, browser);
    const useCode = this.codes.check(proof, 'mobilelogin', last?.isOpen && !this.sessions.areTooMany(known));
    return inTransaction(this.db, () => {
      const wasUsed = useCode();
      const user = this.#byMobile.get(proof.mobile);
      if (!user) return this.create(proof.mobile);
      refuseLocked(user, ACCOUNT_LOCKED);
      // Its token has never arrived. Other logins of the browser stay: an app on the home screen may have its cookies, but not what it stores.
      if (wasUsed && last) this.sessions.end(user.id, last.id, 'logout');
      return user.id;
    });
  }

  create(mobile: string | null): number {
    const now = seconds(this.clock);
    const id = Number(
      this.db
        .prepare('INSERT INTO user (mobile, nickname, createtime, updatetime) VALUES (?, ?, ?, ?)')
        .run(mobile, givenNickname(), now, now).lastInsertRowid,
    );
    for (const listener of this.#creationListeners) listener(id);
    return id;
  }

  /** Hears of a new account in the transaction that makes it. */
  onCreated(listener: (userId: number) => void): void {
    this.#creationListeners.push(listener);
  }

  /** The texts are those that the login page knows. For a phone that has hung up while it waited, nothing is tried or answered. */
  async forPassword(
    mobile: string,
    password: string,
    { network, browser }: Pick<Visitor, 'network' | 'browser'>,
    hasHungUp = () => false,
  ): Promise<number | undefined> {
    const user = this.#byMobile.get(mobile);
    if (!user) throw new Refusal('Account is incorrect');
    refuseLocked(user, 'Account is locked');
    if (this.sessions.areTooMany(user.id)) throw new Refusal('登录次数过多，请一小时后再试');
    // A browser of the owner has tries of its own, which neither neighbours behind its address nor strangers elsewhere use up.
    const isKnown = this.sessions.lastIn(user.id, browser) !== undefined;
    const source = isKnown ? browser : network;
    const isFamiliar = () => isKnown || this.sessions.hasBegunIn(user.id, network);
    const tryPassword = async () => {
      if (hasHungUp()) return undefined;
      await this.#tryPassword(user, password, source, isFamiliar);
      return user.id;
    };
    return this.#hashing.take(inLine(user, source), tryPassword, network);
  }

  async #tryPassword(user: UserRow, password: string, source: string, isFamiliar: () => boolean): Promise<void> {
    const secret = { kind: 'password', id: user.id } as const;
    if (this.wrongTries.areUsedUp(secret, source, isFamiliar)) throw new Refusal('Please try again after 1 day');
    if (!user.password) throw new Refusal('Password is incorrect');

    // Counted before the slow comparison, or tries from many networks at once would all pass the limit.
    this.wrongTries.count(secret, source);
    const isRight = await isPassword(password, user.password);
    // Meanwhile the account may have been locked, or got another password, which signs out all who came with this one.
    const current = this.#byId.get(user.id)!;
    refuseLocked(current, 'Account is locked');
    if (!isRight || current.password !== user.password) throw new Refusal('Password is incorrect');
    this.wrongTries.forget(secret, source);
  }

  /** Sets a password where the number was proven, and signs every device out. */
  async setPassword(proof: ProvenMobile, event: CodeEvent, password: string): Promise<void> {
    const user = this.#byMobile.get(proof.mobile);
    if (!user) throw new Refusal('该手机号还没有注册账号');
    this.codes.check(proof, event);
    const hash = await this.#hashing.take(inLine(user, proof.network), () => hashPassword(password), proof.network);
    // Checked again: the same code may have been used while the hash was made.
    const useCode = this.codes.check(proof, event);
    inTransaction(this.db, () => {
      useCode();
      this.db.prepare('UPDATE user SET password = ? WHERE id = ?').run(hash, user.id);
      this.wrongTries.forget({ kind: 'password', id: user.id });
      this.sessions.endAll(user.id, 'password');
    });
  }

  /** A number that is bound already stays so, whatever became of its code: the answer to the first request may have been lost. */
  bindMobile(id: number, proof: ProvenMobile): void {
    const { mobile } = proof;
    if (this.mobileOf(id) === mobile) return;
    const useCode = this.codes.check(proof, 'bind');
    inTransaction(this.db, () => {
      const owner = this.#byMobile.get(mobile);
      if (owner && owner.id !== id) throw new Refusal('该手机号已绑定其他账号');
      useCode();
      this.db.prepare('UPDATE user SET mobile = ?, updatetime = ? WHERE id = ?').run(mobile, seconds(this.clock), id);
    });
  }

  mobileOf(id: number): string | null {
    return this.#byId.get(id)!.mobile;
  }

  idOfMobile(mobile: string): number | undefined {
    return this.#byMobile.get(mobile)?.id;
  }

  /** Only where there is such an account. */
  idOf(id: string): number | undefined {
    return this.#byId.get(Number(id))?.id;
  }

  /** The newest of those whose nickname holds this text. */
  named(text: string): UserRow[] {
    const found = this.db.prepare<object, UserRow>(
      `SELECT * FROM user WHERE ${holding('nickname')} ORDER BY id DESC LIMIT 100`,
    );
    return found.all({ pattern: patternOf(text) });
  }

  /** Takes away what others should not have to see. */
  reset(id: number, part: Face): void {
    inTransaction(this.db, () => {
      const value = this.#byId.get(id)![part];
      if (!value) throw new Error(`This account has no ${part}.`);
      this.#takenAway.keep(id, part, value);
      this.#change(id, part, part === 'nickname' ? givenNickname() : '');
    });
  }

  giveBack(id: number, part: Face): void {
    inTransaction(this.db, () => {
      const value = this.#takenAway.takeOut(id, part);
      if (value === undefined) throw new Error(`No ${part} was taken from this account, or it has a new one since.`);
      this.#change(id, part, value);
    });
  }

  /** The avatar is one of the learner's own uploads or none: a foreign address would call home from every board. */
  async updateProfile(id: number, profile: Profile): Promise<UserInfo> {
    const earlier = this.#byId.get(id)!;
    const picture = this.uploads.ownByUrl(id, profile.avatar);
    if (profile.avatar && picture?.kind !== 'image') throw new Refusal('头像无效，请重新选择');
    this.db
      .prepare(
        `UPDATE user SET nickname = @nickname, avatar = @avatar, bio = @bio, learning_goal = @learning_goal,
           gender = @gender, birthday = @birthday, updatetime = @now WHERE id = @id`,
      )
      .run({
        ...profile,
        nickname: checkedNickname(profile.nickname),
        avatar: picture?.path ?? '',
        id,
        now: seconds(this.clock),
      });
    const saved = this.userInfo(id);
    const changed = (['nickname', 'avatar'] as const).filter((part) => saved[part] !== earlier[part]);
    const dropped = changed.flatMap((part) => this.#takenAway.takeOut(id, part) ?? []);
    // A face that was taken down must not stay open to whoever has its address.
    await this.uploads.release(id, [earlier.avatar, ...dropped]);
    return saved;
  }

  refuseIfLocked(id: number, text = ACCOUNT_LOCKED): void {
    refuseLocked(this.#byId.get(id)!, text);
  }

  setLocked(id: number, locked: boolean): void {
    inTransaction(this.db, () => {
      this.db.prepare('UPDATE user SET locked = ? WHERE id = ?').run(locked ? 1 : 0, id);
      if (locked) this.sessions.endAll(id, 'locked');
    });
  }

  #change(id: number, column: 'nickname' | 'avatar', value: string): void {
    this.db.prepare(`UPDATE user SET ${column} = ?, updatetime = ? WHERE id = ?`).run(value, seconds(this.clock), id);
  }
}

/** A stranger who floods an account stands in line beside its owner, not in their place. */
const inLine = ({ id }: UserRow, source: string): string => `${id} ${source}`;

const givenNickname = (): string => `学友${String(randomInt(1_000_000)).padStart(6, '0')}`;

function refuseLocked(user: UserRow, text: string): void {
  if (user.locked) throw new Refusal(text);
}
