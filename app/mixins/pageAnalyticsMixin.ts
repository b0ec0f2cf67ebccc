import { defineComponent } from 'vue';
import { analytics } from '../utils/analytics/analytics';
import { currentPageRoute } from '../utils/analytics/examAnalytics';
import { pageAnalyticsTable } from '../utils/analytics/pageAnalyticsTable';

/** The key under which the time of a page is taken. */
const pageKeys = new WeakMap<object, string>();

const leave = (page: object): void => {
  const pageKey = pageKeys.get(page);
  if (pageKey) analytics.leavePage(pageKey);
};

/** Takes the time of every page that the table names. */
export const pageAnalyticsMixin = defineComponent({
  onShow() {
    const entry = pageAnalyticsTable[currentPageRoute(this)];
    if (!entry) return;
    const { module, pageKey, pageRole, emitModuleEnter, viewEvent } = entry;
    pageKeys.set(this, pageKey);
    analytics.enterPage(pageKey, entry);
    if (emitModuleEnter) analytics.track('module_enter', module, { pageKey, pageRole });
    if (viewEvent) analytics.track(viewEvent, module, { pageKey, pageRole });
  },
  onHide() {
    leave(this);
  },
  onUnload() {
    leave(this);
  },
});
