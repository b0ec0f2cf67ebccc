import { defineComponent } from 'vue';
import { platform } from '../../platform/current';

/** For the pages that bind something to the account: whether it takes the place of another, and the way back once the success was read. */
export const bindingPageMixin = (backDelayMs: number) =>
  defineComponent({
    data: () => ({ isChange: false }),
    onLoad(query) {
      this.isChange = Boolean(query['change']);
    },
    methods: {
      leave() {
        this.laterOnTop(() => platform.nav.back(), backDelayMs);
      },
    },
  });
