import { defineComponent } from 'vue';

/** The ground of the confirm button; destructive actions bring a red one. */
export const ACCENT_COLOR = 'var(--background-image-accent)';

interface ConfirmDialogOptions {
  title?: string;
  /** For a prompt, also what stands in the input at first. */
  content?: string;
  confirmText?: string;
  cancelText?: string;
  showCancel?: boolean;
  /** Makes the dialog a prompt of one line. */
  editable?: boolean;
  placeholderText?: string;
  /** As `showCancel` when it is not said. */
  maskClosable?: boolean;
  confirmColor?: string;
  onConfirm?(): void;
  onCancel?(): void;
  success?(result: ConfirmDialogResult): void;
  complete?(result: ConfirmDialogResult): void;
}

type ConfirmDialogResult =
  { confirm: true; cancel: false; /** Of a prompt only. */ content?: string } | { confirm: false; cancel: true };

const closedDialog = () => ({
  visible: false,
  title: '',
  content: '',
  confirmText: '确定',
  cancelText: '取消',
  showCancel: true,
  editable: false,
  placeholderText: '',
  inputValue: '',
  maskClosable: true,
  confirmColor: ACCENT_COLOR,
  /** Heard by `v-bind`, as the dialog comes up. */
  onShown: (): void => {},
});

export interface ConfirmDialogHost {
  confirmDlg: ReturnType<typeof closedDialog>;
  confirmDlgOpen(options?: ConfirmDialogOptions): Promise<ConfirmDialogResult>;
  confirmDlgOk(text?: string): void;
  confirmDlgNo(): void;
  confirmDlgInput(text: string): void;
}

/** Who waits for the answer of the open dialog, one line a page. */
const waiting = new WeakMap<
  object,
  { options: ConfirmDialogOptions; resolve: (result: ConfirmDialogResult) => void }
>();

/** `confirmDlgOpen` for every page; the page shows `<confirm-dialog v-bind="confirmDlg" …>`. */
export const confirmDialogMixin = defineComponent({
  data: () => ({ confirmDlg: closedDialog() }),
  methods: {
    /** A dialog that is replaced before its answer ends as cancelled; its callbacks hear nothing. */
    confirmDlgOpen(options: ConfirmDialogOptions = {}): Promise<ConfirmDialogResult> {
      waiting.get(this)?.resolve({ confirm: false, cancel: true });
      const showCancel = options.showCancel !== false;
      let isShown = this.confirmDlg.visible;
      const onShown = (): void => void (isShown = true);
      this.confirmDlg = {
        visible: true,
        title: options.title || '提示',
        content: options.content || '',
        confirmText: options.confirmText || '确定',
        cancelText: options.cancelText || '取消',
        showCancel,
        editable: options.editable === true,
        placeholderText: options.placeholderText || '',
        inputValue: options.content || '',
        maskClosable: options.maskClosable ?? showCancel,
        confirmColor: options.confirmColor || ACCENT_COLOR,
        onShown,
      };
      // Else the button that asks would do nothing, in silence.
      if (import.meta.env.DEV) {
        void this.$nextTick(() => {
          if (!isShown && this.confirmDlg.onShown === onShown)
            throw new Error(`${this.$options.name} asks a question, but has no <confirm-dialog v-bind="confirmDlg" …>`);
        });
      }
      return new Promise((resolve) => waiting.set(this, { options, resolve }));
    },
    confirmDlgOk(text?: string) {
      const { editable, inputValue } = this.confirmDlg;
      this.confirmDlgAnswer({ confirm: true, cancel: false, ...(editable && { content: text ?? inputValue }) });
    },
    confirmDlgNo() {
      this.confirmDlgAnswer({ confirm: false, cancel: true });
    },
    confirmDlgInput(text: string) {
      this.confirmDlg.inputValue = text;
    },
    confirmDlgAnswer(result: ConfirmDialogResult) {
      this.confirmDlg.visible = false;
      const answered = waiting.get(this);
      waiting.delete(this);
      if (!answered) return;
      const { options, resolve } = answered;
      try {
        if (result.confirm) options.onConfirm?.();
        else options.onCancel?.();
        options.success?.(result);
        options.complete?.(result);
      } finally {
        resolve(result);
      }
    },
  },
});
