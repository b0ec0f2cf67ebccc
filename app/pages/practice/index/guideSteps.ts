/*
 * Decides which step of the practice guide comes next and where its spotlight, popup and caret
 * stand. The first unseen step is chosen, and its id in `guideTargets` names the element whose
 * measured box goes into `placeGuide`. The result is plain numbers in the units of that box.
 */
import { clamp } from '../../../../contract/arithmetic';
import type { Spot } from '../../../components/guide/GuideSpotlight.vue';

export const guideSteps = ['book', 'goal', 'mode'] as const;
export type GuideStep = (typeof guideSteps)[number];
export type GuideSeen = Partial<Record<GuideStep, boolean>>;

/** The ids of what each step points at. */
export const guideTargets = {
  book: 'guideBookCard',
  goal: 'guideSetBtn',
  mode: 'guideModeRow',
} as const satisfies Record<GuideStep, string>;

export interface GuidePlace {
  spot: Spot | null;
  popupTop: number;
  /** 0 for a popup as wide as the page. */
  caretLeft: number;
}

export function nextGuideStep(hasBook: boolean, seen: GuideSeen): GuideStep | null {
  // Without a book the goal and mode steps are not offered; with one, the order here decides, so
  // goal comes before mode.
  const steps: GuideStep[] = hasBook ? ['goal', 'mode'] : ['book'];
  return steps.find((step) => !seen[step]) ?? null;
}

/** Around the target; without one the popup stands in the middle of a dimmed page. */
export function placeGuide(step: GuideStep, target: Spot | null, page: { width: number; height: number }): GuidePlace {
  // A target with a height of 0 counts as not measured.
  if (!target?.height) return { spot: null, popupTop: Math.round(0.46 * page.height), caretLeft: 0 };
  const { top, left, width, height } = target;
  if (step !== 'goal') {
    const spot =
      step === 'mode'
        ? { top: top - 10, left: left - 10, width: width + 20, height: height + 20 }
        : { top: top - 14, left: left - 12, width: width + 24, height: height + 22 };
    return { spot, popupTop: top + height + 20, caretLeft: 0 };
  }

  // The goal spot is a square around the button's centre: a button of 40 by 48 gets a side of 48 +
  // 20 = 68.
  const [x, y, longer] = [left + width / 2, top + height / 2, Math.max(width, height)];
  const side = longer + 20;
  const popupWidth = Math.min(260, page.width - 24);
  const popupLeft = page.width - 12 - popupWidth;
  return {
    spot: { top: y - side / 2, left: x - side / 2, width: side, height: side },
    popupTop: y + longer / 2 + 14,
    caretLeft: clamp(x - popupLeft, 16, popupWidth - 16),
  };
}
