import { shallowReactive } from 'vue';
import { PlatformFailure } from '../failure';
import type { Messages, ModalOptions } from '../platform';

/** What the phone shows above all pages. Toast and loading indicator share one place. */
export interface ShownMessages {
  notice: { kind: 'toast' | 'success' | 'loading'; title: string; mask: boolean } | null;
  modal: { options: ModalOptions; answer(confirm: boolean): void } | null;
  sheet: {
    title: string;
    cancelText: string;
    items: { text: string; color: string | undefined }[];
    answer(index: number | null): void;
  } | null;
  preview: { urls: string[]; current: number; close(): void } | null;
}

const TOAST_DURATION_MS = 1500;

export function createMessages(): { ui: Messages; shown: ShownMessages } {
  const shown = shallowReactive<ShownMessages>({ notice: null, modal: null, sheet: null, preview: null });
  let timer: ReturnType<typeof setTimeout> | undefined;

  const notice = (next: ShownMessages['notice'], durationMs?: number): void => {
    clearTimeout(timer);
    shown.notice = next;
    if (next && durationMs) timer = setTimeout(() => (shown.notice = null), durationMs);
  };

  return {
    shown,
    ui: {
      toast: ({ title, icon, durationMs = TOAST_DURATION_MS }) =>
        notice({ kind: icon === 'success' ? 'success' : 'toast', title, mask: false }, durationMs),
      hideToast: () => {
        if (shown.notice?.kind !== 'loading') notice(null);
      },
      showLoading: ({ title, mask = false }) => notice({ kind: 'loading', title, mask }),
      hideLoading: () => {
        if (shown.notice?.kind === 'loading') notice(null);
      },
      modal: (options) =>
        new Promise((resolve) => {
          shown.modal?.answer(false);
          shown.modal = {
            options,
            answer: (confirm) => {
              shown.modal = null;
              resolve({ confirm, cancel: !confirm });
            },
          };
        }),
      actionSheet: ({ title = '', items, colors = [], cancelText = '取消' }) =>
        new Promise((resolve, reject) => {
          shown.sheet?.answer(null);
          shown.sheet = {
            title,
            cancelText,
            items: items.map((text, at) => ({ text, color: colors[at] })),
            answer: (index) => {
              shown.sheet = null;
              if (index === null) reject(new PlatformFailure('showActionSheet:fail cancel'));
              else resolve({ tapIndex: index });
            },
          };
        }),
      previewImages: ({ urls, current = 0 }) => {
        shown.preview = { urls, current, close: () => (shown.preview = null) };
      },
      hideKeyboard: () => (document.activeElement as HTMLElement | null)?.blur(),
    },
  };
}
