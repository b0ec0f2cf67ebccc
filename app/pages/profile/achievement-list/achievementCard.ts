/*
 * Turns an achievement row into plain card values: texts are read through textIn, numbers that
 * cannot be read fall back to 0, and an emoji takes the place of a missing badge.
 */
import type { AchievementGoal, AchievementRow } from '../../../../contract/achievement';
import { type FieldsOf, parsed, recordOf, textIn } from '../../../utils/records/fields';

export interface AchievementCard {
  /** An emoji, or the address of a picture. */
  icon: string;
  iconIsImg: boolean;
  name: string;
  desc: string;
  unlocked: boolean;
  current: number;
  /** 0 where there is nothing to count. */
  target: number;
}

/**
 * Number(undefined) is NaN, so a rule that has no numeric target ends as 0.
 */
const parseTarget = (rule: unknown): number => Number(recordOf<AchievementGoal>(parsed(rule)).target) || 0;

export function readAchievementCard(row: FieldsOf<AchievementRow>): AchievementCard {
  const badge = textIn(row, 'reward_badge');
  return {
    icon: badge || (row.is_unlocked ? '🏅' : '🔒'),
    iconIsImg: /^https?:\/\//.test(badge),
    name: textIn(row, 'title'),
    desc: textIn(row, 'description'),
    unlocked: row.is_unlocked === 1,
    current: Number(row.progress) || 0,
    target: parseTarget(row.rule_json),
  };
}
