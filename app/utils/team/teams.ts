/*
 * Turns the server's records of teams and their members into what the team pages show, and holds
 * their colours, labels and addresses. `readTeams` picks one list out of an answer and makes a
 * card of each record, while `readMembers` does the same for people and marks the learner among
 * them. `joinTeam` is the one function here that calls the server. Nothing is kept between calls.
 */
import type { Listed } from '../../../contract/envelope';
import type { TeamHomeData, TeamMember, TeamMode, TeamSummary } from '../../../contract/team';
import { platform } from '../../../platform/current';
import { teamApi } from '../../api/teamApi';
import { readAuthor } from '../community/posts';
import { readUserInfo } from '../login/storedLogin';
import { pageAddress } from '../navigation/pageAddress';
import { type FieldsOf, nonNegativeSafeInt, recordOf, recordsOf, textIn } from '../records/fields';
import { positiveId } from '../records/positiveId';

/**
 * `satisfies` demands a label for each `TeamMode`, so a mode added to the contract does not
 * compile until it has one here.
 */
export const teamGoals = {
  daily_words: '每日背词',
  challenge: '闯关模式',
  free: '自由模式',
} as const satisfies Record<TeamMode, string>;

const gradient = (from: string, to: string): string => `linear-gradient(135deg, ${from}, ${to})`;

export const GREEN_GROUND = gradient('#d3f3e4', '#72d2ab');
/**
 * Like the green one, exported under its own name and also part of the palette below.
 */
export const PURPLE_GROUND = gradient('#ede9fe', '#c4b5fd');

/** Behind the emoji of teams. */
export const teamGrounds = [
  GREEN_GROUND,
  gradient('#dbeafe', '#93c5fd'),
  gradient('#fce7f3', '#f9a8d4'),
  gradient('#fef3c7', '#fcd34d'),
  PURPLE_GROUND,
];

/** The item of a palette whose turn it is at this place. */
export const inTurn = <Item>(palette: readonly Item[], at: number): Item => palette[at % palette.length]!;

/** Never more than 100, and 0 without a target. */
export const percentDone = (words: number, target: number): number =>
  target > 0 ? Math.min(100, Math.round((100 * words) / target)) : 0;

/**
 * Taken from what `readTeam` returns, so a field added there is part of the type at once.
 */
export type TeamCard = ReturnType<typeof readTeam>;

/**
 * `at` is the place in the list and decides the ground. With five grounds, the team at place 5
 * gets the first one again, and a team that moves in the list changes colour.
 */
function readTeam(record: FieldsOf<TeamSummary | TeamHomeData['my_teams'][number]>, at: number) {
  // A mode without a label is shown under its own name. The lookup uses `Object.hasOwn`, so a mode
  // called "toString" does not find an inherited member.
  const mode = textIn(record, 'mode');
  return {
    id: positiveId(record.team_id),
    name: textIn(record, 'name'),
    icon: textIn(record, 'icon') || '📚',
    ground: inTurn(teamGrounds, at),
    members: nonNegativeSafeInt(record.member_count),
    seats: nonNegativeSafeInt(record.max_members) || 6,
    dailyTarget: nonNegativeSafeInt(record.daily_target),
    isRecruiting: record.status === 'recruiting',
    goal: Object.hasOwn(teamGoals, mode) ? teamGoals[mode as TeamMode] : mode,
    /** Of the learner's own team only. */
    todayDone: nonNegativeSafeInt(record.my_done_words),
    rank: nonNegativeSafeInt(record.my_rank),
  };
}

/**
 * The lists that an answer can hold: those of the team home page, and the plain `list` of a
 * listing.
 */
type TeamShelves = TeamHomeData & Listed<TeamSummary>;

/**
 * `map` passes the index on as the second argument of `readTeam`, so the grounds start over with
 * each list.
 */
export const readTeams = (data: unknown, shelf: keyof TeamShelves = 'list'): TeamCard[] =>
  recordsOf(recordOf<TeamShelves>(data)[shelf]).map(readTeam);

export type TeamMate = ReturnType<typeof readMembers>[number];

export function readMembers(members: unknown) {
  // Read once for all members. The test for `ownId > 0` below keeps a learner without a usable id
  // from being matched with a member whose id is unusable too.
  const ownId = positiveId(readUserInfo(platform.storage).id);
  return recordsOf<TeamMember>(members).map((record) => ({
    ...readAuthor(record, `队员${textIn(record, 'user_id')}`),
    isMe: ownId > 0 && positiveId(record.user_id) === ownId,
    isHost: record.role === 'owner',
    words: nonNegativeSafeInt(record.done_words),
    streak: nonNegativeSafeInt(record.streak_days),
  }));
}

export const roomAddress = ({ id, name }: Pick<TeamCard, 'id' | 'name'>): string =>
  pageAddress('/pages/team/room', { team_id: id, name });

/** Whether it worked; the learner is told either way. The code opens private teams. */
export async function joinTeam(teamId: number, code?: string): Promise<boolean> {
  platform.ui.showLoading({ title: '加入中...' });
  try {
    // The loading sign is hidden whether joining works or fails, and before the message of success
    // appears.
    await teamApi.join({ team_id: teamId, invite_code: code }).finally(() => platform.ui.hideLoading());
    platform.ui.toast({ title: '加入成功', icon: 'success' });
    return true;
  } catch (error) {
    console.error('[team/join] 加入失败', error);
    // The error ends here, so callers must look at the answer instead of catching.
    return false;
  }
}

/**
 * The id is a number, so it can stand in the query without escaping.
 */
export const teamRoundAddress = (teamId: number): string => `/pages/learn/classic?team_id=${teamId}`;
