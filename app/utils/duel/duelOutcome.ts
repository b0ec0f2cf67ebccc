/*
 * Carries the result of a battle to its closing page within the page address. outcomeAddress
 * writes the query and readOutcome turns its texts back into numbers and words. The parameter
 * names on both sides must stay the same, as nothing else ties them together.
 */
import type { PkBattleResult } from '../../../contract/duel';
import type { PageQuery } from '../../../platform/platform';
import { pageAddress } from '../navigation/pageAddress';
import { type FieldsOf, nonNegativeSafeInt, parsed, recordsOf, textIn } from '../records/fields';
import { decodeText } from '../text/decodeText';
import { TRAINER_NAME } from './duel';

/** The page that closes a battle, with all that it shows: it asks the server for nothing. */
export function outcomeAddress(
  battleId: number,
  isAi: number,
  result: FieldsOf<PkBattleResult, 'star_reward'>,
): string {
  // Any result other than 'win' leads to the defeat page. Stars travel only with a win, the wrong
  // words only without one.
  const won = result.result === 'win';
  return pageAddress(won ? '/pages/pk/victory' : '/pages/pk/defeat', {
    battle_id: battleId,
    my_score: nonNegativeSafeInt(result.my_score),
    op_score: nonNegativeSafeInt(result.opponent_score),
    is_ai: isAi,
    score_delta: textIn(result, 'score_delta'),
    point_reward: textIn(result, 'point_reward'),
    ...(won
      ? { star_reward: textIn(result, 'star_reward') }
      : { wrong: JSON.stringify(recordsOf(result.wrong_words)) }),
  });
}

export type DuelOutcome = ReturnType<typeof readOutcome>;

export function readOutcome(query: PageQuery) {
  // Reads a leading whole number, so "12.5" gives 12; a parameter that is missing or unreadable
  // gives 0.
  const numberIn = (name: string): number => parseInt(query[name] ?? '', 10) || 0;
  const isTrainer = numberIn('is_ai') === 1;
  // An absent or empty score_delta stays null, so that it differs from a change of "0". The change
  // may be negative, whereas rewards are raised to at least 0.
  return {
    selfScore: numberIn('my_score'),
    opponentScore: numberIn('op_score'),
    isTrainer,
    opponentName: isTrainer ? TRAINER_NAME : '对手',
    scoreDelta: query['score_delta'] ? numberIn('score_delta') : null,
    pointReward: Math.max(0, numberIn('point_reward')),
    starReward: Math.max(0, numberIn('star_reward')),
    weakWords: recordsOf<PkBattleResult['wrong_words'][number]>(parsed(decodeText(query['wrong'])))
      .map((word) => textIn(word, 'headword'))
      .filter(Boolean),
  };
}
