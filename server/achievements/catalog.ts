import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { frameNamed } from '../frames/catalog';
import { projectFolder } from '../settings';
import { type AchievementRule, achievementRules } from './rules';

/** One of `content/achievements.json`. Who has it is kept by its id. */
export interface Achievement {
  id: number;
  rule: AchievementRule;
  target: number;
  badge: string;
  title: string;
  description: string;
  points: number;
  /** The name of a frame that comes with it. */
  frame?: string;
}

/** Throws at the first that could never be unlocked, or not be rewarded. */
export function readAchievements(text: string): Achievement[] {
  const achievements = JSON.parse(text) as Achievement[];
  for (const [at, { id, rule, target, points, frame }] of achievements.entries()) {
    const refuse = (fault: string): never => {
      throw new Error(`Achievement ${id}: ${fault}.`);
    };
    if (achievements.findIndex((other) => other.id === id) !== at) refuse('its id is taken');
    if (!achievementRules.includes(rule)) refuse(`there is no rule "${rule}"`);
    if (![target, points].every((number) => Number.isInteger(number) && number > 0))
      refuse('it needs a target and points');
    if (frame !== undefined && frameNamed(frame).source !== 'achievement') refuse(`"${frame}" is for sale`);
  }
  return achievements;
}

export const achievementCatalog = readAchievements(
  readFileSync(join(projectFolder, 'content/achievements.json'), 'utf8'),
);
