import { clamp } from '../../../contract/arithmetic';
import { isRecord } from '../records/fields';

export type AnalyticsModule = 'app' | 'home' | 'vocab' | 'exam' | 'listen' | 'avatar_frame' | 'share';

/** As it is stored and sent: a text that is missing is an empty one. */
export interface AnalyticsEvent {
  event_id: string;
  event_name: string;
  app_session_id: string;
  /** Unix seconds. */
  occurred_at: number;
  module: AnalyticsModule;
  page_key: string;
  page_role: string;
  mode: string;
  exam_type: string;
  target_type: string;
  target_id: string;
  duration_ms: number;
  props: Record<string, unknown>;
}

type Id = string | number | null | undefined;

export interface TrackOptions {
  /** Without it, and without a role, the event belongs to the page that is open. */
  pageKey?: string;
  pageRole?: string;
  mode?: string;
  examType?: string;
  targetType?: string;
  targetId?: Id;
  durationMs?: number;
  props?: Record<string, unknown>;
}

const MAX_ID_LENGTH = 36;
const MAX_TEXT_LENGTH = 128;
const MAX_DURATION_MS = 4 * 3_600_000;

export function makeAnalyticsId(prefix: string, now: number): string {
  const digits = () => Math.random().toString(36).slice(2, 10);
  return `${prefix}_${now.toString(36)}_${digits()}${digits()}`.slice(0, MAX_ID_LENGTH);
}

export const clampDuration = (milliseconds: number): number => clamp(Math.round(milliseconds) || 0, 0, MAX_DURATION_MS);

const PRIVATE_KEYS = new Set(
  'keyword keywords query q term word_query input token password'.split(' '), // And whatever has to do with a search.
);

/** What a learner typed or searched for is nobody's business; long texts and lists are not worth their room. */
export function redactAnalyticsProps(props: unknown): Record<string, unknown> {
  if (!isRecord(props)) return {};
  const kept: Record<string, unknown> = {};
  for (const [key, value] of Object.entries(props)) {
    const name = key.trim().toLowerCase();
    if (!name || PRIVATE_KEYS.has(name) || (name.includes('search') && name !== 'search_box')) continue;
    if (typeof value === 'string') kept[key] = value.slice(0, MAX_TEXT_LENGTH);
    else if (typeof value === 'number' || typeof value === 'boolean') kept[key] = value;
    else if (isRecord(value)) kept[key] = redactAnalyticsProps(value);
  }
  return kept;
}
