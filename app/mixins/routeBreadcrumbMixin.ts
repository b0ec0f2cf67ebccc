import { defineComponent } from 'vue';
import { recordRouteBreadcrumb } from '../utils/diagnostics/breadcrumbs';

/** Leaves the way that the learner took through the pages to the diagnostics. */
export const routeBreadcrumbMixin = defineComponent({
  onLoad() {
    recordRouteBreadcrumb();
  },
  onShow() {
    recordRouteBreadcrumb();
  },
});
