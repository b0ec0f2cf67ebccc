import type { AnalyticsEvent, AnalyticsModule, TrackOptions } from './analyticsEvent';

/** The page whose time is being taken. */
export interface AnalyticsPageState {
  pageKey: string;
  module: AnalyticsModule;
  pageRole: string;
  mode: string;
  examType: string;
  targetType: string;
  targetId: string;
  /** 0 while the time stands still. */
  startedAtMs: number;
}

/** What the parts of the analytics client have in common. */
export interface Tracker {
  /** Whether somebody is logged in and has consented. Asked first: what another user had left open is forgotten then. */
  isActive(): boolean;
  now(): number;
  page(): AnalyticsPageState | null;
  /** Answers `null` when nothing may be recorded. */
  record(eventName: string, module: AnalyticsModule, options?: TrackOptions): AnalyticsEvent | null;
}
