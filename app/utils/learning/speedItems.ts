import { MAX_SPEED_ITEMS, type SpeedItem } from '../../../contract/vocabulary/speed';
import { recordsOf } from '../records/fields';

export const speedClientTokenPattern = /^[A-Za-z0-9_-]{8,64}$/;

/** The learner stays in the group, moves on to a later one, or ends the round. */
const speedSubmitActions = ['stay', 'advance', 'complete'] as const;
export type SpeedSubmitAction = (typeof speedSubmitActions)[number];

const decimal = /^\s*([+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?)?\s*$/i;

/** Numbers and decimal texts, of which an empty one is 0. Stored records have passed through several hands. */
function numberOf(value: unknown): number {
  if (typeof value === 'string') return decimal.test(value) ? Number(value) : NaN;
  return typeof value === 'object' && value !== null ? NaN : Number(value);
}

export function toPositiveId(value: unknown): number {
  const id = numberOf(value);
  return Number.isInteger(id) && id > 0 ? id : 0;
}

export function toNonNegativeInt(value: unknown): number {
  const count = numberOf(value);
  return Number.isFinite(count) && count >= 0 ? Math.floor(count) : 0;
}

export const normalizeSpeedAction = (value: unknown): SpeedSubmitAction | '' =>
  speedSubmitActions.find((action) => action === value) ?? '';

/** Whether an action can lead from the one group to the other. */
export function isConsistentSpeedAction(action: string, groupNo: number, nextGroupNo: number): boolean {
  if (action === 'stay') return nextGroupNo === groupNo;
  if (action === 'advance') return nextGroupNo > groupNo;
  return action === 'complete' && nextGroupNo === 0;
}

/** Drops what is no judgement. The first one of an entry counts, and at most 200 stay. */
export function normalizeSpeedItems(list: unknown): SpeedItem[] {
  const items = new Map<number, SpeedItem>();
  for (const item of recordsOf<SpeedItem>(list)) {
    if (items.size === MAX_SPEED_ITEMS) break;
    const id = toPositiveId(item.entry_id);
    if (!id || items.has(id)) continue;
    const familiarity = numberOf(item.familiarity);
    items.set(id, {
      entry_id: id,
      mark_type: String(item.mark_type || ''),
      is_star: numberOf(item.is_star) === 1 ? 1 : 0,
      familiarity: Number.isFinite(familiarity) ? familiarity : 0,
    });
  }
  return [...items.values()];
}

const byId = (items: SpeedItem[]): SpeedItem[] => items.sort((one, other) => one.entry_id - other.entry_id);

/** Where both lists judge an entry, the first one holds. */
export const mergeSpeedItems = (first: unknown, second: unknown): SpeedItem[] =>
  byId(normalizeSpeedItems([first || [], second || []].flat()));

/** In the order of their ids, so that equal judgements have the same JSON text however they were listed. */
export const speedItemsById = (list: unknown): Record<string, SpeedItem> =>
  Object.fromEntries(byId(normalizeSpeedItems(list)).map((item) => [item.entry_id, item]));
