// @vitest-environment happy-dom
import { defineComponent, h } from 'vue';
import { expect, it, vi } from 'vitest';
import { PlatformFailure } from '../../platform/failure';
import ActionSheetDialog from '../components/dialogs/ActionSheetDialog.vue';
import ConfirmDialog from '../components/dialogs/ConfirmDialog.vue';
import { newPhone, openPage, settle } from '../testing/openPage';

/** A page with nothing but its dialogs. */
const DialogPage = defineComponent({
  // Neither the dialog state nor the handlers are declared here: they come from the mixins that
  // the page gets when it is opened. `confirmDlgInput` is left unconnected, so typed text reaches
  // the page only with the confirm event.
  render() {
    return [
      h(ConfirmDialog, { ...this.confirmDlg, onConfirm: this.confirmDlgOk, onCancel: this.confirmDlgNo }),
      h(ActionSheetDialog, {
        ...this.actionSheetDlg,
        onSelect: this.actionSheetDlgSelect,
        onCancel: this.actionSheetDlgCancel,
      }),
    ];
  },
});

async function openDialogs() {
  const phone = newPhone();
  const page = await openPage(phone, DialogPage, '/pages/kana/index');
  // Looked up anew at each call, since the field depends on what is rendered by then.
  const input = () => page.root()?.querySelector('input');
  return { phone, page, dialogs: page.state, input };
}

it('answers a confirmation by callbacks in order, and by the result', async () => {
  const { page, dialogs } = await openDialogs();
  const told: unknown[] = [];
  const answer = dialogs.confirmDlgOpen({
    title: '删除词本',
    confirmText: '删除',
    onConfirm: () => told.push('confirmed'),
    onCancel: () => told.push('cancelled'),
    success: (result) => told.push(result),
    complete: () => told.push('complete'),
  });
  // The dialog must be rendered before its button can be tapped.
  await settle();
  await page.tap('删除');
  expect(await answer).toEqual({ confirm: true, cancel: false });
  // `onCancel` is absent, and `success` gets the same result as the promise. The promise resolves
  // after the callbacks, so the list is complete by now.
  expect(told).toEqual(['confirmed', { confirm: true, cancel: false }, 'complete']);
  expect(dialogs.confirmDlg.visible).toBe(false);
});

it('tells its developer of a page that asks without a dialog', async () => {
  const mute = defineComponent({ name: 'MutePage', render: () => h('p') });
  const { state } = await openPage(newPhone(), mute, '/pages/kana/index');
  // The error is thrown in a `$nextTick` promise that nobody awaits, so it surfaces as an
  // unhandled rejection. The listener has to be there before the dialog is opened.
  const told = new Promise((resolve) => process.once('unhandledRejection', resolve));
  void state.confirmDlgOpen();
  expect(await told).toMatchObject({ message: expect.stringContaining('MutePage asks a question') });
});

it('asks for a line of text, which begins as the content', async () => {
  const { page, dialogs, input } = await openDialogs();
  const unchanged = dialogs.confirmDlgOpen({ editable: true, content: '4' });
  await settle();
  expect(input()?.value).toBe('4');
  await page.tap('确定');
  expect(await unchanged).toEqual({ confirm: true, cancel: false, content: '4' });

  const emptied = dialogs.confirmDlgOpen({ editable: true, content: '4' });
  await settle();
  const field = input()!;
  field.value = '';
  // Setting `value` from a script fires no event, so the component would not notice the change.
  field.dispatchEvent(new Event('input'));
  await settle();
  // This key only ends the word that is being composed.
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', isComposing: true }));
  expect(dialogs.confirmDlg.visible).toBe(true);
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  // The page's `inputValue` is still '4' here. The empty text comes with the confirm event, and
  // `??` in `confirmDlgOk` keeps it, where `||` would bring back the '4'.
  expect(await emptied).toEqual({ confirm: true, cancel: false, content: '' });
});

it('closes beside the card only where it can be cancelled', async () => {
  const { page, dialogs } = await openDialogs();
  // The card's parent is the mask, so a click on it counts as a tap beside the card.
  const tapBeside = () => page.root()?.querySelector<HTMLElement>('[role="alertdialog"]')?.parentElement?.click();
  void dialogs.confirmDlgOpen({ showCancel: false });
  await settle();
  // The default title and the confirm button are all there is: no content and no cancel button.
  expect(page.text()).toBe('提示确定');
  tapBeside();
  expect(dialogs.confirmDlg.visible).toBe(true);
  // Opening again settles the question before as cancelled. With no options `showCancel` is true,
  // and `maskClosable` follows it.
  const answer = dialogs.confirmDlgOpen();
  await settle();
  tapBeside();
  expect(await answer).toEqual({ confirm: false, cancel: true });

  // What is half written stays.
  void dialogs.confirmDlgOpen({ editable: true, maskClosable: false, content: '写' });
  await settle();
  tapBeside();
  expect(dialogs.confirmDlg.visible).toBe(true);
  // The same options as before, but nothing is written, so there is no text to lose and the tap
  // cancels.
  const empty = dialogs.confirmDlgOpen({ editable: true, maskClosable: false });
  await settle();
  tapBeside();
  expect(await empty).toEqual({ confirm: false, cancel: true });
});

it('closes by a step back, which leaves the page where it is', async () => {
  const { page, dialogs } = await openDialogs();
  const question = dialogs.confirmDlgOpen();
  await settle();
  expect(page.stack.pressBack()).toBe('consumed');
  expect(await question).toEqual({ confirm: false, cancel: true });

  void dialogs.confirmDlgOpen({ showCancel: false });
  await settle();
  // Without a cancel button the step back is still taken from the page, but it answers nothing and
  // the dialog stays.
  expect(page.stack.pressBack()).toBe('consumed');
  expect(dialogs.confirmDlg.visible).toBe(true);
  await page.tap('确定');
  // With the dialog gone, the step reaches the page again.
  expect(page.stack.pressBack()).toBe('back');
});

it('keeps the keyboard, and gives it back', async () => {
  const { page, dialogs } = await openDialogs();
  // Stands for whatever had the focus before a dialog came up; it lies outside the page.
  const field = document.body.appendChild(document.createElement('input'));
  field.focus();
  const label = () => document.activeElement?.getAttribute('aria-label');
  dialogs.actionSheetDlgOpen({ title: '排序', itemList: ['甲'] });
  await settle();
  expect(label()).toBe('排序');
  // Focus that moves out while the sheet is open is drawn back into it.
  field.focus();
  await settle();
  expect(label()).toBe('排序');
  void dialogs.confirmDlgOpen({ title: '删除' });
  await settle();
  expect(label()).toBe('删除');
  await page.tap('确定');
  // Focus returns one layer at a time: from the confirmation to the sheet beneath it, and from
  // there to the outer field.
  expect(label()).toBe('排序');
  await page.tap('甲');
  expect(document.activeElement).toBe(field);
});

it('ends a question that another one replaces, without its callbacks', async () => {
  const { page, dialogs } = await openDialogs();
  const forgotten = vi.fn();
  // Both questions are asked before anything renders. The second resolves the first directly, not
  // through `confirmDlgAnswer`, which is why no callback runs.
  const first = dialogs.confirmDlgOpen({ onCancel: forgotten, complete: forgotten });
  const second = dialogs.confirmDlgOpen({ title: '第二个' });
  expect(await first).toEqual({ confirm: false, cancel: true });
  expect(forgotten).not.toHaveBeenCalled();
  await settle();
  await page.tap('确定');
  expect(await second).toMatchObject({ confirm: true });
});

// Three items have the indices 0 to 2. 5 lies beyond them and 1.5 is no integer, so both become -1
// and no item is pressed.
it.each([
  [1, '乙'],
  [5, undefined],
  [1.5, undefined],
])('marks the choice at %d: %s', async (selectedIndex, marked) => {
  const { page, dialogs } = await openDialogs();
  dialogs.actionSheetDlgOpen({ itemList: ['甲', '乙', '丙'], selectedIndex });
  await settle();
  expect(page.root()?.querySelector('[aria-pressed="true"]')?.textContent?.trim()).toBe(marked);
});

it('tells which item of a sheet was chosen, or that none was', async () => {
  const { page, dialogs } = await openDialogs();
  const told: unknown[] = [];
  const callbacks = {
    success: (result: unknown) => told.push(['success', result]),
    fail: (result: unknown) => told.push(['fail', result]),
    complete: () => told.push('complete'),
  };
  dialogs.actionSheetDlgOpen({ itemList: ['甲', '乙'], ...callbacks });
  await settle();
  await page.tap('乙');
  dialogs.actionSheetDlgOpen({ itemList: ['甲', '乙'], ...callbacks });
  await settle();
  await page.tap('取消');
  const cancelled = { errMsg: 'showActionSheet:fail cancel' };
  // The sheet opened second reuses the callbacks, so one list shows both endings: `complete`
  // follows `success` as well as `fail`, and the index counts from 0.
  expect(told).toEqual([['success', { tapIndex: 1 }], 'complete', ['fail', cancelled], 'complete']);
});

it('uses the sheet of an Android phone when asked, and its own when that fails', async () => {
  const { phone, dialogs } = await openDialogs();
  // The mixin reads `native` at every opening, so it can be set after the page was opened.
  phone.platform.native = { os: 'Android' };
  // One answer for each of the first two openings: 0 chooses the first item, `null` cancels.
  phone.sheetAnswers.push(0, null);
  const success = vi.fn();
  const fail = vi.fn();
  const open = async () => {
    dialogs.actionSheetDlgOpen({ itemList: ['甲'], preferNative: true, success, fail });
    await settle();
  };
  await open();
  expect(success).toHaveBeenCalledWith({ tapIndex: 0 });
  await open();
  expect(fail).toHaveBeenCalledOnce();
  // A cancel is an answer, so the page's own sheet must not come up after it.
  expect(dialogs.actionSheetDlg.visible).toBe(false);
  // The message lacks the word "cancel", so this counts as a sheet that could not be shown, and
  // the page's own takes over.
  phone.platform.ui.actionSheet = () => Promise.reject(new PlatformFailure('showActionSheet:fail no window'));
  await open();
  expect(dialogs.actionSheetDlg.visible).toBe(true);
});

it('gives the answer of an Android sheet to the one that is open', async () => {
  const { phone, dialogs } = await openDialogs();
  phone.platform.native = { os: 'Android' };
  const told: string[] = [];
  const open = (name: string) =>
    dialogs.actionSheetDlgOpen({
      itemList: ['甲'],
      preferNative: true,
      success: () => told.push(`${name} chosen`),
      fail: () => told.push(`${name} cancelled`),
    });
  // `actionSheet` is called during the opening itself, so swapping it between the two gives each
  // sheet its own answer. Neither answer is handled before `settle`, when the second sheet has
  // already replaced the first.
  phone.platform.ui.actionSheet = () => Promise.reject(new PlatformFailure('showActionSheet:fail cancel'));
  open('first');
  phone.platform.ui.actionSheet = async () => ({ tapIndex: 0 });
  open('second');
  await settle();
  // Without the check for the waiting options, the first sheet's cancel would be given to the
  // second: the list would read "second cancelled", and the choice would find nobody waiting.
  expect(told).toEqual(['second chosen']);
});
