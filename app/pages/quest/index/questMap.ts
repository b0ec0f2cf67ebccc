import type { ChallengeStatus } from '../../../../contract/quest';
import { nonNegativeSafeInt, recordOf } from '../../../utils/records/fields';

/** Across, the map's units stretch with the window; down, they are pixels. */
export const MAP = { width: 320, height: 720 } as const;

interface Place {
  svgX: number;
  svgY: number;
  milestone?: { emoji: string; label: string };
}

/** Stage 1 lies at the bottom. */
const questMapNodes: readonly Place[] = [
  { svgX: 160, svgY: 700 },
  { svgX: 260, svgY: 640 },
  { svgX: 80, svgY: 580 },
  { svgX: 240, svgY: 520 },
  { svgX: 100, svgY: 460, milestone: { emoji: '🏆', label: '里程碑' } },
  { svgX: 220, svgY: 400 },
  { svgX: 120, svgY: 340 },
  { svgX: 250, svgY: 280 },
  { svgX: 80, svgY: 220 },
  { svgX: 200, svgY: 160, milestone: { emoji: '🎯', label: '检查站' } },
  { svgX: 120, svgY: 100 },
  { svgX: 200, svgY: 40 },
];

export interface QuestMapNode extends Place {
  num: number;
  state: 'done' | 'current' | 'locked';
  badge?: 'star' | 'check';
}

export function readChallengeStatus(data: unknown): ChallengeStatus {
  const count = (name: keyof ChallengeStatus): number => nonNegativeSafeInt(recordOf(data)[name]);
  return {
    stage_total: count('stage_total'),
    stage_cleared: count('stage_cleared'),
    stage_current: count('stage_current') || count('stage_cleared') + 1,
    star_count: count('star_count'),
    streak_days: count('streak_days'),
  };
}

/** The first twelve stages, however many there are. */
export const nodesOf = (status: ChallengeStatus): QuestMapNode[] =>
  questMapNodes.slice(0, status.stage_total).map((place, at) => {
    const num = at + 1;
    if (num <= status.stage_cleared) return { ...place, num, state: 'done', badge: place.milestone ? 'star' : 'check' };
    return { ...place, num, state: num === status.stage_current ? 'current' : 'locked' };
  });

export function nodeRadius({ state, badge }: QuestMapNode): number {
  if (state === 'current') return 32;
  return badge === 'star' ? 24 : 22;
}

/** An SVG path from stage 1 to this one. */
export const routeUpTo = (stage = questMapNodes.length): string =>
  questMapNodes
    .slice(0, stage)
    .map(({ svgX: x, svgY: y }, at) => {
      const from = questMapNodes[at - 1];
      return from ? `C${from.svgX} ${from.svgY - 20} ${x} ${y + 20} ${x} ${y}` : `M${x} ${y}`;
    })
    .join('');
