/*
 * Maps the team endpoints to Teams, which holds teams and memberships, and TeamProgress, which
 * holds the words done. A shared preHandler closes ended teams before each handler runs, so the
 * handlers need no check of their own for the end date. The schemas bound the input first;
 * membership, visibility and free seats are checked in the services, which throw a refusal.
 */
import { Type } from 'typebox';
import {
  type NewTeam,
  teamBounds,
  type TeamDetail,
  type TeamHomeData,
  teamIcons,
  teamModes,
} from '../../contract/team';
import { AnyId } from '../http/ids';
import { pageQuery, sliceOf } from '../http/paging';
import type { Routes } from '../http/routes';
import { NO_TEAM } from './teams';

/**
 * A field left out arrives as an empty string, so the handlers never meet undefined.
 */
const Text = Type.String({ default: '' });
const ByTeam = Type.Object({ team_id: AnyId });

const Draft = Type.Object({
  name: Text,
  icon: Type.Enum(teamIcons),
  mode: Type.Enum(teamModes),
  daily_target: Type.Integer(teamBounds.daily_target),
  max_members: Type.Integer(teamBounds.max_members),
  duration_days: Type.Integer(teamBounds.duration_days),
  is_public: Type.Integer({ minimum: 0, maximum: 1 }),
});

/** As many as the team home asks of the list: both fill the same place. */
const HOT_TEAMS = { limit: 10, offset: 0 };

export const teamRoutes: Routes = (api, { teams, teamProgress }) => {
  const preHandler = async (): Promise<void> => teams.closeEnded();
  // For routes that name a team: an id that fails the schema is given the same text as a team that
  // does not exist.
  const named = { preHandler, config: { invalidText: NO_TEAM } };

  api.get('/team/home', { preHandler }, async ({ learner }): Promise<TeamHomeData> => ({
    my_teams: teamProgress.ownTeams(learner.id),
    hot_teams: teams.list('', false, HOT_TEAMS),
  }));

  // Only the sort value recommend puts teams with free seats first. Any other value is accepted
  // and gives the plain order by size.
  api.get(
    '/team/list',
    { preHandler, schema: { querystring: Type.Object({ keyword: Text, sort: Text, ...pageQuery }) } },
    async ({ query }) => ({ list: teams.list(query.keyword, query.sort === 'recommend', sliceOf(query)) }),
  );

  api.post(
    '/team/create',
    { preHandler, config: { publishes: true, invalidText: '小队设置超出了允许的范围' }, schema: { body: Draft } },
    async ({ learner, body }): Promise<NewTeam> => ({ team: { id: teams.create(learner.id, body) } }),
  );

  api.post(
    '/team/join',
    { ...named, schema: { body: Type.Object({ team_id: AnyId, invite_code: Text }) } },
    async ({ learner, body }) => teams.join(learner.id, body.team_id, body.invite_code),
  );

  api.post('/team/leave', { ...named, schema: { body: ByTeam } }, async ({ learner, body }) =>
    teams.leave(learner.id, body.team_id),
  );

  api.get(
    '/team/detail',
    { ...named, schema: { querystring: ByTeam } },
    async ({ learner, query: { team_id: id } }): Promise<TeamDetail> => {
      // This call comes first because it throws for a team that the learner may not see; members
      // and feed do no such check.
      const team = teams.visible(learner.id, id);
      return { team, members: teamProgress.members(id, team.daily_target), feed: teams.feed(id) };
    },
  );

  api.get('/team/taskToday', { ...named, schema: { querystring: ByTeam } }, async ({ learner, query }) =>
    teamProgress.taskToday(learner.id, query.team_id),
  );

  // Adds nothing, despite its path. It answers with the count already saved, so a number reported
  // by the phone has no effect.
  api.post('/team/progressAdd', { ...named, schema: { body: ByTeam } }, async ({ learner, body }) => ({
    done_words: teamProgress.doneToday(learner.id, body.team_id),
  }));
};
