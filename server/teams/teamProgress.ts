import { sum } from '../../contract/arithmetic';
import { startOfBusinessDate } from '../../contract/businessDate';
import type { TeamHomeData, TeamMember, TeamTaskToday } from '../../contract/team';
import { businessDay, seconds, type Clock } from '../clock';
import { AUTHOR } from '../community/posts';
import type { Db } from '../database/database';
import { runOfDays } from '../study/runOfDays';
import type { Membership, Teams } from './teams';

type MemberRow = Omit<TeamMember, 'role' | 'done_words' | 'streak_days'> & { id: number; joined_day: string };

/** A sample learner's day has no time: it is told in the evening, or now while that is still to come. */
const EVENING_MS = 20 * 3_600_000;

/** How many words each member has learned for the team, day by day. Room, task and home all read it here. */
export class TeamProgress {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    private readonly teams: Teams,
  ) {}

  /** The words of a team round, as they are saved. Each counts once a day, for the team that the learner is in. */
  noteWords(userId: number, entryIds: readonly number[]): void {
    const member = this.teams.membership(userId);
    if (!member) return;
    const today = businessDay(this.clock);
    this.db.prepare('DELETE FROM team_word WHERE user_id = ? AND day < ?').run(userId, today);
    const note = this.db.prepare('INSERT OR IGNORE INTO team_word (user_id, day, entry_id) VALUES (?, ?, ?)');
    for (const id of entryIds) note.run(userId, today, id);
    const noted = this.db.prepare<[number], number>('SELECT COUNT(*) FROM team_word WHERE user_id = ?').pluck();
    this.#write(member, today, noted.get(userId)!);
  }

  /** The learner's words of today. A phone that reports how many it has seen is told how many were saved. */
  doneToday(userId: number, teamId: number): number {
    return this.#done(this.teams.requireMember(userId, teamId), businessDay(this.clock));
  }

  /** Sample learners study in no rounds: their words are those of the diary. */
  takeSampleDay(userId: number, day: string, words: number): void {
    const member = this.teams.membership(userId);
    const evening = (startOfBusinessDate(day) + EVENING_MS) / 1000;
    if (member) this.#write(member, day, words, Math.min(evening, seconds(this.clock)));
  }

  members(teamId: number, target: number): TeamMember[] {
    return this.#standings(teamId, target).map(({ member }) => member);
  }

  ownTeams(userId: number): TeamHomeData['my_teams'] {
    const own = this.teams.membership(userId);
    if (!own) return [];
    const members = this.members(own.team_id, own.daily_target);
    const mine = members.find((member) => member.user_id === userId)!.done_words;
    const ahead = members.filter((member) => member.done_words > mine).length;
    return [{ ...this.teams.visible(userId, own.team_id), my_done_words: mine, my_rank: ahead + 1 }];
  }

  taskToday(userId: number, teamId: number): TeamTaskToday {
    const { daily_target: target } = this.teams.requireMember(userId, teamId);
    const standings = this.#standings(teamId, target);
    const members = standings.map(({ member }) => member);
    const memberDays = standings.flatMap(({ week }) => week);
    const checkIns = memberDays.filter((words) => words >= target);
    return {
      team: this.teams.visible(userId, teamId),
      members,
      week_stats: {
        week_total_done_words: sum(memberDays),
        week_completion_rate: Math.round((100 * checkIns.length) / Math.max(1, memberDays.length)),
        avg_streak_days: Math.round((10 * sum(members.map((member) => member.streak_days))) / members.length) / 10,
      },
    };
  }

  /** In the order of joining. `week`: the words of each day since Monday on which they were a member. */
  #standings(teamId: number, target: number): { member: TeamMember; week: number[] }[] {
    const today = businessDay(this.clock);
    const sinceMonday = (new Date(today).getUTCDay() + 6) % 7;
    const week = Array.from({ length: sinceMonday + 1 }, (_, back) => businessDay(this.clock, -back));
    const days = this.db.prepare<[number], [string, number]>(
      'SELECT day, done_words FROM team_day WHERE member_id = ?',
    );
    return this.db
      .prepare<[number], MemberRow>(
        `SELECT m.id, m.user_id, m.joined_day, ${AUTHOR} FROM team_member m JOIN user u ON u.id = m.user_id
         WHERE m.team_id = ? ORDER BY m.id`,
      )
      .all(teamId)
      .map(({ id, joined_day: joined, ...person }, at) => {
        const words = new Map(days.raw().all(id));
        const checkIns = new Set([...words].flatMap(([day, done]) => (done >= target ? [day] : [])));
        return {
          member: {
            ...person,
            role: at === 0 ? 'owner' : 'member',
            done_words: words.get(today) ?? 0,
            streak_days: runOfDays(checkIns, this.clock),
          },
          week: week.filter((day) => day >= joined).map((day) => words.get(day) ?? 0),
        };
      });
  }

  #write(member: Membership, day: string, done: number, time?: number): void {
    const { id, daily_target: target } = member;
    if (done >= target && this.#done(member, day) < target) this.teams.tell(member, 'reached', time);
    this.db.prepare('INSERT OR REPLACE INTO team_day (member_id, day, done_words) VALUES (?, ?, ?)').run(id, day, done);
  }

  #done({ id }: Membership, day: string): number {
    const done = this.db.prepare<unknown[], number>('SELECT done_words FROM team_day WHERE member_id = ? AND day = ?');
    return done.pluck().get(id, day) ?? 0;
  }
}
