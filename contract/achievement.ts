/**
 * Carries an achievement with the learner's progress, which counts towards the `target` in
 * `rule_json`.
 */
export interface AchievementRow {
  id: number;
  title: string;
  description: string;
  /** An emoji. */
  reward_badge: string;
  is_unlocked: 0 | 1;
  progress: number;
  rule_json: AchievementGoal;
}

export interface AchievementGoal {
  /** What is counted. */
  type: string;
  target: number;
}
