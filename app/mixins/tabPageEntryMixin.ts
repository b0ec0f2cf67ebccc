import { defineComponent } from 'vue';

/** `uTabIn`: the main area of a tab page stands in its entered state. */
export const tabPageEntryMixin = defineComponent({
  data: () => ({ uTabIn: true }),
  onShow() {
    this.uTabIn = true;
  },
});
