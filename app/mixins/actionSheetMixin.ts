/*
 * Gives a page an action sheet, drawn by the page itself or, on Android when asked for, by the
 * system. Opening stores the caller's options under the page and fills the reactive state; a
 * choice or a cancel closes the sheet, takes the options out and calls `success` or `fail`, then
 * `complete`. The options leave the map before the callbacks run, so an opening is answered at
 * most once and a callback may open the next sheet. A sheet that is replaced ends without telling
 * its caller.
 */
import { defineComponent } from 'vue';
import { platform } from '../../platform/current';
import { failureText } from '../../platform/failure';

interface ActionSheetOptions {
  title?: string;
  itemList?: string[];
  selectedIndex?: number;
  success?(result: { tapIndex: number }): void;
  fail?(result: { errMsg: string }): void;
  complete?(result: { tapIndex: number } | { errMsg: string }): void;
  /** On Android: the system's own sheet. */
  preferNative?: boolean;
}

const SELECTED_COLOR = '#15803d';
const ITEM_COLOR = '#111827';

export interface ActionSheetHost {
  actionSheetDlg: { visible: boolean; title: string; itemList: string[]; selectedIndex: number };
  actionSheetDlgOpen(options: ActionSheetOptions): void;
  actionSheetDlgSelect(tapIndex: number): void;
  actionSheetDlgCancel(): void;
}

/** What hears of the choice, one line a page. */
const waiting = new WeakMap<object, ActionSheetOptions>();

/** `actionSheetDlgOpen` for every page; the page shows `<action-sheet-dialog v-bind="actionSheetDlg" …>`. */
export const actionSheetMixin = defineComponent({
  data: () => ({
    actionSheetDlg: { visible: false, title: '', itemList: [] as string[], selectedIndex: -1 },
  }),
  methods: {
    actionSheetDlgOpen(options: ActionSheetOptions): void {
      waiting.set(this, options);
      const itemList = Array.isArray(options.itemList) ? options.itemList : [];
      const selected = options.selectedIndex ?? -1;
      const isItem = Number.isInteger(selected) && selected >= 0 && selected < itemList.length;
      const selectedIndex = isItem ? selected : -1;
      // Stays hidden until it is clear which sheet shows, or both could appear at once.
      this.actionSheetDlg = { visible: false, title: options.title || '', itemList, selectedIndex };

      if (!options.preferNative || platform.native?.os !== 'Android') {
        this.actionSheetDlg.visible = true;
        return;
      }
      // Another sheet may have taken its place, which ends this one.
      const isWaiting = () => waiting.get(this) === options;
      platform.ui
        .actionSheet({
          title: this.actionSheetDlg.title,
          items: itemList,
          colors: itemList.map((_item, at) => (at === selectedIndex ? SELECTED_COLOR : ITEM_COLOR)),
          cancelText: '取消',
        })
        .then(
          ({ tapIndex }) => isWaiting() && this.actionSheetDlgSelect(tapIndex),
          (failure: unknown) => {
            // A late cancel of a replaced sheet would otherwise close the newer one and call its
            // `fail`.
            if (!isWaiting()) return;
            // A cancel ends the sheet as the page's own would. Other failures bring up the page's
            // own sheet with the same items, while the options go on waiting for its answer.
            if (/cancel/i.test(failureText(failure))) this.actionSheetDlgCancel();
            else this.actionSheetDlg.visible = true;
          },
        );
    },
    actionSheetDlgSelect(tapIndex: number): void {
      const options = this.actionSheetDlgClose();
      options?.success?.({ tapIndex });
      options?.complete?.({ tapIndex });
    },
    actionSheetDlgCancel(): void {
      const options = this.actionSheetDlgClose();
      const result = { errMsg: 'showActionSheet:fail cancel' };
      options?.fail?.(result);
      options?.complete?.(result);
    },
    // Answers `undefined` when nothing waits, so a second tap on a closing sheet calls nobody.
    actionSheetDlgClose(): ActionSheetOptions | undefined {
      this.actionSheetDlg.visible = false;
      const options = waiting.get(this);
      waiting.delete(this);
      return options;
    },
  },
});
