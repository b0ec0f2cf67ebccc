import type { App, Component } from 'vue';
import ActionSheetDialog from './components/dialogs/ActionSheetDialog.vue';
import ConfirmDialog from './components/dialogs/ConfirmDialog.vue';
import { type ActionSheetHost, actionSheetMixin } from './mixins/actionSheetMixin';
import { type ConfirmDialogHost, confirmDialogMixin } from './mixins/confirmDialogMixin';
import { type DelayedSteps, delayedStepsMixin } from './mixins/delayedStepsMixin';
import { pageAnalyticsMixin } from './mixins/pageAnalyticsMixin';
import { routeBreadcrumbMixin } from './mixins/routeBreadcrumbMixin';
import { analytics } from './utils/analytics/analytics';
import type { AnalyticsClient } from './utils/analytics/analyticsClient';
import { type Haptics, haptics } from './utils/haptics';

declare module 'vue' {
  /** Dialogs and delayed steps are there on pages only: other components ask their page by an event. */
  interface ComponentCustomProperties extends ConfirmDialogHost, ActionSheetHost, DelayedSteps {
    $haptic: Haptics;
    $analytics: AnalyticsClient;
  }
  interface GlobalComponents {
    ConfirmDialog: typeof ConfirmDialog;
    ActionSheetDialog: typeof ActionSheetDialog;
  }
}

/** What every page can do and hears. Their handlers run before the page's own, in this order. */
export const pageMixins: readonly Component[] = [
  pageAnalyticsMixin,
  confirmDialogMixin,
  actionSheetMixin,
  routeBreadcrumbMixin,
  delayedStepsMixin,
];

/** What every component finds without importing it. */
export function installGlobals(app: App): void {
  app.config.globalProperties.$haptic = haptics;
  app.config.globalProperties.$analytics = analytics;
  app.component('ConfirmDialog', ConfirmDialog);
  app.component('ActionSheetDialog', ActionSheetDialog);
}
