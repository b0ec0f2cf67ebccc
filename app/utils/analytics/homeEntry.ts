import type { AnalyticsClient } from './analyticsClient';

/** Which way the learner took from the dictionary home. */
export function trackHomeEntry(analytics: Pick<AnalyticsClient, 'track'>, key: string): void {
  analytics.track('home_entry_click', 'home', {
    pageKey: 'dict_home',
    pageRole: 'home',
    targetType: 'entry',
    targetId: key,
    props: { entry_key: key },
  });
}
