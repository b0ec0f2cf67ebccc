/*
 * Keeps study teams, their members and the feed of what happened in them. Founding and joining
 * both end in #seat, which holds the rule of one team per learner and writes the feed event. Who
 * may see a team is decided in visible, and join goes through it before it looks at seats. Ended
 * teams are removed only by closeEnded, so it has to run before the other methods are relied on.
 */
import { DAY_SECONDS } from '../../contract/businessDate';
import { MAX_TEAM_NAME, type TeamDetail, type TeamMode, type TeamSummary } from '../../contract/team';
import { businessDay, seconds, type Clock } from '../clock';
import { holding, patternOf, writtenText } from '../community/posts';
import { inTransaction, type Db } from '../database/database';
import { REPEAT_SECONDS } from '../database/repeats';
import type { Slice } from '../http/paging';
import { Refusal } from '../http/refusal';
import { readableCode } from '../readableCode';

interface TeamDraft {
  name: string;
  icon: string;
  mode: TeamMode;
  daily_target: number;
  max_members: number;
  /** Without them the team never ends. */
  duration_days?: number;
  is_public: number;
}

/**
 * One learner's place in a team, with the team's target joined in. The id is that of the
 * membership row, so leaving and joining again gives a new one.
 */
export interface Membership {
  id: number;
  user_id: number;
  team_id: number;
  daily_target: number;
}

/**
 * Events are stored by these keys and turned into text when the feed is read, so a renamed key
 * would orphan the rows already saved.
 */
const happenings = {
  founded: '创建了小队',
  joined: '加入了小队',
  left: '退出了小队',
  reached: '完成了当日目标',
} as const;

const FEED_LENGTH = 20;

const CODE_LENGTH = 6;

/**
 * The columns shared by list and visible. The status is worked out from the seats: 4 of 5 is
 * recruiting, 5 of 5 is studying.
 */
const SUMMARY = `id AS team_id, name, icon, member_count, max_members, daily_target, mode,
  IIF(member_count < max_members, 'recruiting', 'studying') AS status`;

/**
 * Used for a missing team and for a private one without its code alike, so the answer does not
 * tell them apart.
 */
export const NO_TEAM = '小队不存在或已解散';

/** Study teams and who is in them. A learner is in one at most. */
export class Teams {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
  ) {}

  /** Before anything is asked of teams. */
  closeEnded(): void {
    // The check and the deletion share this text and so pick the same teams. The look beforehand
    // spares a write when nothing has ended. A null end time never satisfies the comparison, so
    // teams without one stay.
    const ended = 'FROM team WHERE endtime <= ?';
    const now = seconds(this.clock);
    if (this.db.prepare(`SELECT 1 ${ended}`).get(now)) this.db.prepare(`DELETE ${ended}`).run(now);
  }

  /** The largest first; for `withSeatsFirst`, of those that take members. A private team is found by its code alone. */
  list(keyword: string, withSeatsFirst: boolean, slice: Slice): TeamSummary[] {
    // A team matched by its code leads the list. With the seat order on, a team of 3 out of 5
    // sorts before a full one of 5; with it off, that term is 0 for all and size decides, then the
    // newer id.
    return this.db
      .prepare<object, TeamSummary>(
        `SELECT ${SUMMARY} FROM shown_team WHERE invite_code = :code OR (is_public = 1 AND ${holding('name')})
         ORDER BY invite_code = :code DESC, :withSeatsFirst AND member_count < max_members DESC, member_count DESC, id DESC
         LIMIT :limit OFFSET :offset`,
      )
      .all({ code: asCode(keyword), pattern: patternOf(keyword), withSeatsFirst: Number(withSeatsFirst), ...slice });
  }

  /** A private team exists only for its members, and for whoever brings its code. */
  visible(userId: number, teamId: number, code = ''): TeamDetail['team'] {
    // Membership is bound as 1 or 0. It both opens a private team and reveals the invite code:
    // someone who brings the code sees the team, but gets the code field blank.
    const team = this.db
      .prepare<object, TeamDetail['team']>(
        `SELECT ${SUMMARY}, IIF(:isMember, invite_code, '') AS invite_code FROM shown_team
         WHERE id = :teamId AND (is_public OR :isMember OR invite_code = :code)`,
      )
      .get({ teamId, code: asCode(code), isMember: Number(this.membership(userId)?.team_id === teamId) });
    if (!team) throw new Refusal(NO_TEAM);
    return team;
  }

  membership(userId: number): Membership | undefined {
    return this.db
      .prepare<[number], Membership>(
        `SELECT m.id, m.user_id, m.team_id, t.daily_target FROM team_member m JOIN team t ON t.id = m.team_id
         WHERE m.user_id = ?`,
      )
      .get(userId);
  }

  /**
   * Being in another team fails just as being in none does, because both differ from the requested
   * id.
   */
  requireMember(userId: number, teamId: number): Membership {
    const member = this.membership(userId);
    if (member?.team_id !== teamId) throw new Refusal('你还不是该小队的成员');
    return member;
  }

  create(userId: number, draft: TeamDraft, time = seconds(this.clock)): number {
    const name = writtenText(draft.name, '小队名称', MAX_TEAM_NAME);
    // A duration that is absent or zero gives null, a team without an end.
    const endtime = draft.duration_days ? time + draft.duration_days * DAY_SECONDS : null;
    return inTransaction(this.db, () => {
      // Must come before the insert: a repeated request would otherwise be refused by #seat, as
      // its sender is already in the team just founded.
      const founded = this.#justFounded(userId, { ...draft, name }, time);
      if (founded) return founded;
      const { lastInsertRowid } = this.db
        .prepare(
          `INSERT INTO team (name, icon, mode, daily_target, max_members, is_public, invite_code, endtime)
           VALUES (:name, :icon, :mode, :daily_target, :max_members, :is_public, :code, :endtime)`,
        )
        .run({ ...draft, name, endtime, code: this.#newCode() });
      // If the learner is in a team already this throws, and the transaction takes the new team
      // row back with it.
      this.#seat(userId, Number(lastInsertRowid), 'founded', time);
      return Number(lastInsertRowid);
    });
  }

  /** Joining one's own team changes nothing: the answer to the first request may have been lost. */
  join(userId: number, teamId: number, code = '', time = seconds(this.clock)): void {
    inTransaction(this.db, () => {
      // The order matters. A hidden team is refused as missing before its seats are mentioned, and
      // a member who asks again returns before the check for a full team, which their own seat may
      // have filled.
      const team = this.visible(userId, teamId, code);
      if (this.membership(userId)?.team_id === teamId) return;
      if (team.status !== 'recruiting') throw new Refusal('小队人数已满');
      this.#seat(userId, teamId, 'joined', time);
    });
  }

  leave(userId: number, teamId: number): void {
    inTransaction(this.db, () => {
      const member = this.membership(userId);
      // Leaving a team that one is not in does nothing, so a repeated request is no error.
      if (member?.team_id !== teamId) return;
      this.tell(member, 'left');
      this.db.prepare('DELETE FROM team_member WHERE id = ?').run(member.id);
    });
  }

  /**
   * The time can be given, so that an event may be recorded for an earlier moment than the call.
   */
  tell(who: Pick<Membership, 'team_id' | 'user_id'>, kind: keyof typeof happenings, time = seconds(this.clock)): void {
    this.db
      .prepare('INSERT INTO team_event (team_id, user_id, kind, createtime) VALUES (?, ?, ?, ?)')
      .run(who.team_id, who.user_id, kind, time);
  }

  /** Newest first. */
  feed(teamId: number): TeamDetail['feed'] {
    // Ordered by time before id, since an event can be saved with an earlier time than those
    // before it. The id settles events of the same second.
    return this.db
      .prepare<unknown[], { nickname: string; kind: keyof typeof happenings; createtime: number }>(
        `SELECT u.nickname, e.kind, e.createtime FROM team_event e JOIN user u ON u.id = e.user_id
         WHERE e.team_id = ? ORDER BY e.createtime DESC, e.id DESC LIMIT ?`,
      )
      .all(teamId, FEED_LENGTH)
      .map(({ nickname, kind, createtime }) => ({ content: `${nickname} ${happenings[kind]}`, createtime }));
  }

  /** The learner's team, where they founded it a moment ago with these very settings: they ask again, as the answer was lost. */
  #justFounded(userId: number, draft: TeamDraft, time: number): number | undefined {
    // The name compared is the one returned by writtenText, as stored, so create passes that in
    // place of the typed one. The learner must still be a member, so founding again after leaving
    // makes a new team.
    return this.db
      .prepare<object, number>(
        `SELECT t.id FROM team t JOIN team_member m ON m.team_id = t.id JOIN team_event e ON e.team_id = t.id
         WHERE m.user_id = :userId AND e.user_id = :userId AND e.kind = 'founded' AND e.createtime > :since
           AND name = :name AND icon = :icon AND mode = :mode AND daily_target = :daily_target
           AND max_members = :max_members AND is_public = :is_public`,
      )
      .pluck()
      .get({ ...draft, userId, since: time - REPEAT_SECONDS });
  }

  /**
   * The day of joining is taken from the given time, not from the clock, so it agrees with the
   * event. Seconds become milliseconds for businessDay: 1000 turns into 1000000.
   */
  #seat(userId: number, teamId: number, kind: 'founded' | 'joined', time: number): void {
    if (this.membership(userId)) throw new Refusal('每人只能加入一个小队，请先退出当前小队');
    this.db
      .prepare('INSERT INTO team_member (team_id, user_id, joined_day) VALUES (?, ?, ?)')
      .run(teamId, userId, businessDay({ now: () => time * 1000 }));
    this.tell({ team_id: teamId, user_id: userId }, kind, time);
  }

  /**
   * Draws again until the code is unused, because list and visible identify a team by it.
   */
  #newCode(): string {
    const code = readableCode(CODE_LENGTH);
    return this.db.prepare('SELECT 1 FROM team WHERE invite_code = ?').get(code) ? this.#newCode() : code;
  }
}

/**
 * Codes are compared without outer spaces and in capitals: " ab2c " becomes "AB2C".
 */
const asCode = (typed: string): string => typed.trim().toUpperCase();
