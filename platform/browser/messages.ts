/*
 * Turns calls for messages, choices and pictures into one reactive state, and the answers given to
 * that state back into promises. A call that waits for a choice puts an object with an answer
 * function into its slot; whoever draws the slot calls it, which empties the slot and settles the
 * promise. The state is reactive at its top level alone, so a slot must be replaced, not changed
 * inside.
 */
import { type Component, shallowReactive } from 'vue';
import { PlatformFailure } from '../failure';
import type { Messages, ModalOptions, PickerOptions, SpokenPart } from '../platform';

/** What the phone shows above all pages. Toast and loading indicator share one place. */
export interface ShownMessages {
  notice: { kind: 'toast' | 'success' | 'loading'; title: string; mask: boolean } | null;
  modal: { options: ModalOptions; answer(confirm: boolean): void } | null;
  sheet: {
    title: string;
    cancelText: string;
    items: string[];
    colors: string[];
    answer(index: number | null): void;
  } | null;
  picker: { sheet: Component; options: PickerOptions; answer(chosen: string[] | null): void } | null;
  pictures: { viewer: Component; urls: string[]; current: number; close(): void } | null;
  /** To a screen reader only. Counted, since words are told again only by new elements. */
  announced: { no: number; parts: readonly SpokenPart[] };
}

const TOAST_DURATION_MS = 1500;

export function createMessages() {
  const shown = shallowReactive<ShownMessages>({
    notice: null,
    modal: null,
    sheet: null,
    picker: null,
    pictures: null,
    announced: { no: 0, parts: [] },
  });
  let timer: ReturnType<typeof setTimeout> | undefined;

  const notice = (next: ShownMessages['notice'], durationMs?: number): void => {
    // The timer of an earlier toast would otherwise take away the notice that follows it.
    clearTimeout(timer);
    shown.notice = next;
    // Without a duration, as for the loading indicator, a notice stays until it is hidden or
    // replaced.
    if (next && durationMs) timer = setTimeout(() => (shown.notice = null), durationMs);
  };

  const ui: Messages = {
    toast: ({ title, icon, durationMs = TOAST_DURATION_MS }) =>
      notice({ kind: icon === 'success' ? 'success' : 'toast', title, mask: false }, durationMs),
    hideToast: () => {
      // The place may have passed to a loading indicator since, which must stay.
      if (shown.notice?.kind !== 'loading') notice(null);
    },
    showLoading: ({ title, mask = false }) => notice({ kind: 'loading', title, mask }),
    hideLoading: () => {
      if (shown.notice?.kind === 'loading') notice(null);
    },
    modal: (options) =>
      new Promise((resolve) => {
        // An open dialog is answered as cancelled, so its caller does not wait forever. This comes
        // before the new one is set, because answering empties the slot.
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
        // As with dialogs, the newer sheet wins, but here the caller of the older one gets a
        // rejection.
        shown.sheet?.answer(null);
        shown.sheet = {
          title,
          cancelText,
          items,
          colors,
          answer: (index) => {
            shown.sheet = null;
            // Compared with null, since 0 is the first item.
            if (index === null) reject(new PlatformFailure('showActionSheet:fail cancel'));
            else resolve({ tapIndex: index });
          },
        };
      }),
    pick: (options) =>
      new Promise((resolve) => {
        const answer = (chosen: string[] | null): void => {
          shown.picker = null;
          resolve(chosen);
        };
        // Its code comes with the first use.
        import('./PickerSheet.vue').then(
          ({ default: sheet }) => {
            // Here the picker that is already open wins and the later call gets null. It is
            // checked after loading, as two calls may wait for the code together.
            if (shown.picker) resolve(null);
            else shown.picker = { sheet, options, answer };
          },
          () => {
            ui.toast({ title: '打开失败，请检查网络后重试' });
            resolve(null);
          },
        );
      }),
    // Resolves when the viewer is put in its slot, not when it is closed.
    previewImages: ({ urls, current = 0 }) => {
      // Its code comes with the first picture.
      const opening = import('./PictureViewer.vue').then(({ default: viewer }) => {
        shown.pictures = { viewer, urls, current, close: () => (shown.pictures = null) };
      });
      // A branch of its own: the person sees a toast, and the promise returned below still rejects
      // for the caller.
      opening.catch(() => ui.toast({ title: '图片打开失败，请检查网络后重试' }));
      return opening;
    },
    hideKeyboard: () => (document.activeElement as HTMLElement | null)?.blur(),
    announce: (parts) => (shown.announced = { no: shown.announced.no + 1, parts }),
  };

  return { ui, shown };
}
