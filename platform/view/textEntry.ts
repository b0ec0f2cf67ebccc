import { defineComponent, type PropType } from 'vue';
import { platform } from '../current';
import { isComposing } from './composing';

type ConfirmKey = 'done' | 'search' | 'send' | 'next' | 'go';

/**
 * What one-line and longer text fields share. Kana and Hanzi are typed in several steps: a field tells its text when a word is composed, not
 * letter by letter. Everything else, such as `type`, `placeholder` or a label, goes to the element itself.
 */
export const textEntry = defineComponent({
  props: {
    /** What the field shows. Without it the field keeps its own text. */
    value: { type: String, default: undefined },
    /** Puts the cursor into the field and takes it out. */
    focus: Boolean,
    /** In characters; an emoji is one. */
    maxlength: { type: Number, default: Infinity },
    /** What the keyboard's lower right key says. */
    confirmKey: { type: String as PropType<ConfirmKey>, default: undefined },
  },
  emits: {
    'update:value': (_value: string) => true,
    'update:focus': (_focus: boolean) => true,
    input: (_value: string) => true,
    confirm: (_value: string) => true,
    focus: () => true,
    blur: () => true,
    keyboardHeight: (_height: number) => true,
  },
  data: () => ({
    composing: false,
    focused: false,
    keyboardHeight: 0,
    stopKeyboard: undefined as (() => void) | undefined,
  }),
  watch: {
    value: { flush: 'post', handler: 'showValue' },
    focus: { flush: 'post', handler: 'takeFocus' },
  },
  mounted() {
    this.showValue();
    // A page that is just opening cannot take the focus before it is seen.
    if (this.focus) requestAnimationFrame(() => this.takeFocus());
    this.stopKeyboard = platform.events.onKeyboard((height) => {
      // The keyboard closes after the field has lost the focus.
      if (!this.focused && this.keyboardHeight === 0) return;
      this.keyboardHeight = height;
      this.$emit('keyboardHeight', height);
    });
  },
  beforeUnmount() {
    this.stopKeyboard?.();
  },
  methods: {
    field(): HTMLInputElement | HTMLTextAreaElement {
      return this.$el as HTMLInputElement | HTMLTextAreaElement;
    },
    /** Not bound in the template: a drawing while a word is being composed would tear it. */
    showValue() {
      const field = this.field();
      if (this.value !== undefined && !this.composing && field.value !== this.value) field.value = this.value;
    },
    takeFocus() {
      if (this.focus === this.focused) return;
      if (this.focus) this.field().focus();
      else this.field().blur();
    },
    async onInput() {
      if (this.composing) return;
      const field = this.field();
      const characters = [...field.value];
      if (characters.length > this.maxlength) field.value = characters.slice(0, this.maxlength).join('');
      this.$emit('update:value', field.value);
      this.$emit('input', field.value);
      // The page may have taken less than was typed.
      await this.$nextTick();
      this.showValue();
    },
    onComposed() {
      this.composing = false;
      void this.onInput();
    },
    onFocus() {
      this.focused = true;
      this.$emit('update:focus', true);
      this.$emit('focus');
    },
    onBlur() {
      this.focused = false;
      this.$emit('update:focus', false);
      this.$emit('blur');
    },
    /** The same key also ends the composing of a word. */
    onEnter(event: KeyboardEvent) {
      if (isComposing(event) || this.composing) return;
      event.preventDefault();
      this.$emit('confirm', this.field().value);
    },
  },
});
