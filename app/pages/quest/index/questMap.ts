import type { ChallengeStatus } from '../../../../contract/quest';
import { nonNegativeSafeInt, recordOf } from '../../../utils/records/fields';

/** Across, the map's units stretch with the window; down, they are pixels. */
export const MAP = { width: 320, height: 720 } as const;

interface Place {
  svgX: number;
  svgY: number;
}

/** From the bottom up. */
const questMapNodes: readonly Place[] = [
  { svgX: 160, svgY: 700 },
  { svgX: 260, svgY: 640 },
  { svgX: 80, svgY: 580 },
  { svgX: 240, svgY: 520 },
  { svgX: 100, svgY: 460 },
  { svgX: 220, svgY: 400 },
  { svgX: 120, svgY: 340 },
  { svgX: 250, svgY: 280 },
  { svgX: 80, svgY: 220 },
  { svgX: 200, svgY: 160 },
  { svgX: 120, svgY: 100 },
  { svgX: 200, svgY: 40 },
];

/** Of every ten stages, the fifth and the last. */
const milestones: Partial<Record<number, { emoji: string; label: string }>> = {
  5: { emoji: '🏆', label: '里程碑' },
  0: { emoji: '🎯', label: '检查站' },
};

export interface QuestMapNode extends Place {
  num: number;
  milestone?: { emoji: string; label: string };
  state: 'done' | 'current' | 'locked';
  badge?: 'star' | 'check';
}

export function readChallengeStatus(data: unknown): ChallengeStatus {
  const count = (name: keyof ChallengeStatus): number => nonNegativeSafeInt(recordOf<ChallengeStatus>(data)[name]);
  return {
    stage_total: count('stage_total'),
    stage_cleared: count('stage_cleared'),
    stage_current: count('stage_current') || count('stage_cleared') + 1,
    star_count: count('star_count'),
    streak_days: count('streak_days'),
  };
}

const CLEARED_BELOW_CURRENT = 6;

/** Twelve stages of however many: the first ones, until the current one lies beyond them, then those around it. */
export function nodesOf({ stage_total: total, stage_cleared: cleared, stage_current: current }: ChallengeStatus) {
  const shown = questMapNodes.length;
  const first = current <= shown ? 1 : Math.max(1, Math.min(current - CLEARED_BELOW_CURRENT, total - shown + 1));
  return questMapNodes.slice(0, total).map((place, at): QuestMapNode => {
    const num = first + at;
    const milestone = milestones[num % 10];
    const node = { ...place, num, milestone };
    if (num <= cleared) return { ...node, state: 'done', badge: milestone ? 'star' : 'check' };
    return { ...node, state: num === current ? 'current' : 'locked' };
  });
}

/** The stage that the learner wants to see: the current one, or the last when all are cleared. */
export const stageInSight = (nodes: readonly QuestMapNode[]): number =>
  (nodes.find(({ state }) => state === 'current') ?? nodes.at(-1))?.num ?? 0;

/** The element that stands so far above a stage that the stage itself comes into the middle of the screen. */
export const sightId = (stage: number): string => `above-stage-${stage}`;

export function nodeRadius({ state, badge }: QuestMapNode): number {
  if (state === 'current') return 32;
  return badge === 'star' ? 24 : 22;
}

/** An SVG path from the lowest place to this one. */
export const routeUpTo = (place = questMapNodes.length): string =>
  questMapNodes
    .slice(0, place)
    .map(({ svgX: x, svgY: y }, at) => {
      const from = questMapNodes[at - 1];
      return from ? `C${from.svgX} ${from.svgY - 20} ${x} ${y + 20} ${x} ${y}` : `M${x} ${y}`;
    })
    .join('');
