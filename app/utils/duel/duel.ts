/*
 * Holds what the pages of a duel share: fixed names and rules, readers that turn the server's
 * answers into values to show, and the way out of a cancelled battle. The readers fetch each field
 * through the record helpers instead of relying on the shape of the answer.
 */
import { optionKeys, type PkBattleState, type PkHome, type PkMatch } from '../../../contract/duel';
import { platform } from '../../../platform/current';
import { pkApi } from '../../api/pkApi';
import type { DelayedSteps } from '../../mixins/delayedStepsMixin';
import { pageAddress } from '../navigation/pageAddress';
import { replacePage } from '../navigation/replacePage';
import { type FieldsOf, nonNegativeSafeInt, recordOf, textIn } from '../records/fields';
import { positiveId } from '../records/positiveId';
import { grouped } from '../text/grouped';

export const TRAINER_NAME = 'AI 训练师';
export const PK_HOME = '/pages/pk/index';

/** Until the server says otherwise. */
export const defaultRules = { questions: 10, limitSec: 10 } as const;

/**
 * Derived from the reader, so a field added there appears here too.
 */
export type DuelRecord = ReturnType<typeof readDuelRecord>;

/**
 * The win rate is kept as a number with its fraction, if it has one; what is no number becomes 0.
 * A missing tier gets a text of its own.
 */
function readDuelRecord(home: unknown) {
  const record = recordOf<PkHome>(home);
  const [rating, stats] = [recordOf<PkHome['rating']>(record.rating), recordOf<PkHome['stats']>(record.stats)];
  return {
    score: grouped(nonNegativeSafeInt(rating.score)),
    tier: textIn(rating, 'tier') || '未定级',
    wins: nonNegativeSafeInt(stats.wins),
    losses: nonNegativeSafeInt(stats.losses),
    winRate: Number(stats.win_rate) || 0,
    highScore: nonNegativeSafeInt(stats.max_score),
  };
}

export const fetchDuelRecord = async (): Promise<DuelRecord> => readDuelRecord((await pkApi.getHome()).data);

export const foundAddress = (matchId: number, match: FieldsOf<PkMatch>): string =>
  pageAddress('/pages/pk/found', {
    match_id: matchId,
    battle_id: positiveId(match.battle_id),
    is_ai: positiveId(match.is_ai),
  });

/**
 * The reader's null, for no question, is left out.
 */
export type DuelQuestion = NonNullable<ReturnType<typeof readDuelQuestion>>;

/** Its prompt is the word, and perhaps its kana between slashes: `猫 /ねこ/`. */
export function readDuelQuestion(value: unknown) {
  // Null tells a caller that there is no question, as distinct from one whose fields are empty.
  if (!value) return null;
  const question = recordOf<NonNullable<PkBattleState['question']>>(value);
  const prompt = textIn(question, 'prompt').trim();
  // `猫 /ねこ/` gives "猫 " and "ねこ", and the blank goes below. The closing slash must be the last
  // character, which is why the prompt is trimmed first. Without a match the whole prompt is the
  // word and the kana stay empty.
  const [, word = prompt, kana = ''] = /^([^/]*)\/(.*)\/$/s.exec(prompt) ?? [];
  return {
    word: word.trim(),
    kana: kana.trim(),
    options: optionKeys.map((key) => textIn(recordOf(question.options), key)),
    limitSec: nonNegativeSafeInt(question.limit_sec),
  };
}

/**
 * The toast comes at once and the move to the duel's home 1200 ms later, which leaves time to read
 * it.
 */
export function leaveCancelledBattle(page: DelayedSteps): void {
  platform.ui.toast({ title: '词本权限已变更，本局已取消' });
  page.laterOnTop(() => replacePage(PK_HOME), 1200);
}
