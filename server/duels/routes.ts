/*
 * Binds the duel paths to matchmaking and battles, taking the learner's id from the handler's
 * context and not from the body or query. A client creates a match, asks for its status until a
 * battle id comes with it, and then reads the state and answers or skips before it asks for the
 * result.
 */
import { Type } from 'typebox';
import { matchModes, optionKeys } from '../../contract/duel';
import { AnyId } from '../http/ids';
import type { Routes } from '../http/routes';

const ByMatch = Type.Object({ match_id: AnyId });
const ByBattle = Type.Object({ battle_id: AnyId });
/**
 * Here mode picks the opponent, while match_mode is what two searches must share to meet.
 */
const Search = Type.Object({ mode: Type.Enum(['ai', 'random'] as const), match_mode: Type.Enum(matchModes) });
const Choice = Type.Object({
  battle_id: AnyId,
  selected_option: Type.Enum(optionKeys),
  cost_ms: Type.Number({ minimum: 0, default: 0 }),
});

export const duelRoutes: Routes = (api, { matchmaking, battles }) => {
  api.get('/pk/home', async ({ learner }) => battles.home(learner.id));

  api.post('/pk/matchCreate', { schema: { body: Search } }, async ({ learner, body }) =>
    matchmaking.search(learner.id, body.mode, body.match_mode),
  );

  api.get('/pk/matchStatus', { schema: { querystring: ByMatch } }, async ({ learner, query }) =>
    matchmaking.poll(learner.id, query.match_id),
  );

  api.post('/pk/matchCancel', { schema: { body: ByMatch } }, async ({ learner, body }) =>
    matchmaking.cancel(learner.id, body.match_id),
  );

  api.get('/pk/battleState', { schema: { querystring: ByBattle } }, async ({ learner, query }) =>
    battles.state(learner.id, query.battle_id),
  );

  api.post('/pk/battleAnswer', { schema: { body: Choice } }, async ({ learner, body }) =>
    battles.answer(learner.id, body.battle_id, { option: body.selected_option, costMs: body.cost_ms }),
  );

  // A skip is the same call as an answer, but without the third argument.
  api.post('/pk/battleSkip', { schema: { body: ByBattle } }, async ({ learner, body }) =>
    battles.answer(learner.id, body.battle_id),
  );

  api.get('/pk/battleResult', { schema: { querystring: ByBattle } }, async ({ learner, query }) =>
    battles.result(learner.id, query.battle_id),
  );
};
