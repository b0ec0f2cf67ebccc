import { type Component, defineComponent, h, type PropType, render } from 'vue';

/** Draws a page as a tree of its own: one that fails at its first drawing leaves the others as they are. */
export const PageRoot = defineComponent({
  props: { page: { type: Object as PropType<Component>, required: true } },
  emits: { fail: (_error: unknown) => true },
  mounted() {
    const page = h(this.page);
    page.appContext = this.$.appContext;
    try {
      render(page, this.$el as Element);
    } catch (error) {
      this.$emit('fail', error);
    }
  },
  beforeUnmount() {
    render(null, this.$el as Element);
  },
  render: () => h('div'),
});
