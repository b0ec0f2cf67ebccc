/*
 * Carries out what the learner taps on an order card. runOrderAction looks the key up in a table,
 * and the action found there gets the page and the order: it asks back where needed, calls the
 * server and tells the outcome by toast, dialog or panel. The order passed in is not updated here;
 * when a change succeeds or the server refuses one, the page is told to load its list anew through
 * onRefresh.
 */
import type { OrderShipping, ShopOrderDetail } from '../../../../contract/shop';
import { platform } from '../../../../platform/current';
import type { ToastOptions } from '../../../../platform/platform';
import { refusalText } from '../../../api/request/serverErrors';
import { shopApi } from '../../../api/shopApi';
import type { ActionSheetHost } from '../../../mixins/actionSheetMixin';
import type { ConfirmDialogHost } from '../../../mixins/confirmDialogMixin';
import type { DelayedSteps } from '../../../mixins/delayedStepsMixin';
import { pageOpenFailed } from '../../../utils/navigation/pageOpenFailed';
import { type FieldsOf, isRecord, recordOf, recordsOf, textIn } from '../../../utils/records/fields';
import { showFailure } from '../../../utils/shop/mallActions';
import { doPay } from '../../../utils/shop/payment';
import { loadAddresses } from '../../../utils/shop/shopAddress';
import type { OrderAction, OrderCard } from '../../../utils/shop/shopOrder';

export interface Logistics {
  company: string;
  trackingNumber: string;
  traces: { station: string; time: string }[];
}

/** What the actions use of the orders page. */
interface OrdersPage
  extends Pick<ConfirmDialogHost, 'confirmDlgOpen'>, Pick<ActionSheetHost, 'actionSheetDlgOpen'>, DelayedSteps {
  showLogistics(logistics: Logistics): void;
  onRefresh(): void;
}

type Action = (page: OrdersPage, order: OrderCard) => Promise<void>;

const OFFERED_ADDRESSES = 6;
/**
 * Counts the whole line, name and phone included: a name of 2 characters, a phone number of 11 and
 * two spaces leave 13 for the address.
 */
const ADDRESS_LINE_LENGTH = 28;
const ADDRESS_LIST_DELAY_MS = 600;

const toast = (title: string, icon?: ToastOptions['icon']): void => platform.ui.toast({ title, icon });

/** The reason, where the server refused: then the order is no longer what the list shows. */
function toastFailure(page: OrdersPage, failure: unknown, text: string): void {
  // Without a refusal the action's own text is shown and the list stays as it is, since nothing
  // says that the order has changed.
  const refusal = refusalText(failure);
  toast(refusal || text);
  if (refusal) page.onRefresh();
}

/**
 * Like toastFailure it reloads only after a refusal, but it leaves the telling to showFailure,
 * under a title.
 */
function showRefusal(page: OrdersPage, failure: unknown, title: string): void {
  showFailure(page, title, failure);
  if (refusalText(failure)) page.onRefresh();
}

/** A change that the learner confirms first, and after which the list is loaded anew. */
const confirmed =
  (step: {
    title: string;
    content: string;
    /**
     * The shopApi functions are handed over on their own and called as step.send, so they must not
     * rely on `this` being shopApi.
     */
    send(id: number): Promise<unknown>;
    done: string;
    failed(page: OrdersPage, failure: unknown): void;
  }): Action =>
  async (page, { id }) => {
    // Asked outside the try: whoever declines ends here, with nothing sent and no toast.
    if (!(await page.confirmDlgOpen({ title: step.title, content: step.content })).confirm) return;
    try {
      await step.send(id);
      toast(step.done);
      page.onRefresh();
    } catch (failure) {
      step.failed(page, failure);
    }
  };

const doRemind: Action = (page, { id }) =>
  shopApi.remindShip(id).then(
    () => toast('已提醒商家发货'),
    (failure: unknown) => toastFailure(page, failure, '操作失败'),
  );

const doChangeAddress: Action = async (page, { id }) => {
  // The request layer has told of a failure, which is no reason to add an address.
  const addresses = await loadAddresses().catch(() => null);
  // null stands for a failed load and an empty list for no saved address; only the latter leads to
  // the address page.
  if (!addresses) return;
  if (addresses.length === 0) {
    toast('请先添加收货地址');
    page.laterOnTop(() => platform.nav.push('/pages/shop/address').catch(pageOpenFailed), ADDRESS_LIST_DELAY_MS);
    return;
  }
  page.actionSheetDlgOpen({
    itemList: addresses
      .slice(0, OFFERED_ADDRESSES)
      .map(({ name, phone, region, detail }) => `${name} ${phone} ${region}${detail}`.slice(0, ADDRESS_LINE_LENGTH)),
    async success({ tapIndex }) {
      try {
        // tapIndex counts the lines of the sheet. They are cut from the front of `addresses` in
        // the same order, so the index fits both; sorting or filtering just the lines would send
        // the wrong address.
        await shopApi.changeOrderAddress(id, addresses[tapIndex]!.id);
        toast('地址已修改', 'success');
        page.onRefresh();
      } catch (failure) {
        toastFailure(page, failure, '修改失败');
      }
    },
  });
};

const doLogistics: Action = async (page, { id }) => {
  const detail = await shopApi.getShopOrderDetail(id).catch(() => null);
  if (!detail) return toast('获取物流失败');
  const { shipping } = recordOf<ShopOrderDetail>(detail.data);
  // Three gaps have their own toast: no answer, no shipping record, and a record without traces.
  // The panel opens only when there is at least one trace.
  if (!isRecord<OrderShipping>(shipping)) return toast('暂无物流信息');
  const traces = recordsOf<FieldsOf<OrderShipping['traces'][number], 'remark'>>(shipping.traces).map((trace) => ({
    station: textIn(trace, 'accept_station', 'remark'),
    time: textIn(trace, 'accept_time'),
  }));
  if (traces.length === 0) return toast('暂无物流轨迹');
  const company = textIn(shipping, 'ship_company') || '快递';
  page.showLogistics({ company, trackingNumber: textIn(shipping, 'tracking_no') || '—', traces });
};

const payOrder: Action = async (page, { id, owesCash }) => {
  try {
    // A falsy result leaves the list as it is; the dialog is for a payment call that throws.
    if (await doPay(page, id, owesCash)) page.onRefresh();
  } catch {
    void page.confirmDlgOpen({ title: '支付发起失败', content: '请稍后重试，或切换支付方式。', showCancel: false });
  }
};

/** No state of an order offers `pay` while the checkout is closed. */
const actions: Record<OrderAction | 'pay', Action> = {
  cancel: confirmed({
    title: '取消订单',
    content: '确定取消该订单吗？取消后不可恢复。',
    send: shopApi.cancelOrder,
    done: '已取消',
    failed: (page, failure) => showRefusal(page, failure, '取消失败'),
  }),
  confirm: confirmed({
    title: '确认收货',
    content: '确认已收到商品吗？',
    send: shopApi.confirmReceipt,
    done: '已确认收货',
    failed: (page, failure) => showRefusal(page, failure, '操作失败'),
  }),
  delete: confirmed({
    title: '删除订单',
    content: '删除后订单将从列表移除，确定吗？',
    send: shopApi.deleteOrder,
    done: '已删除',
    failed: (page, failure) => toastFailure(page, failure, '删除失败'),
  }),
  remind: doRemind,
  address: doChangeAddress,
  logistics: doLogistics,
  // The navigation isn't awaited, so the action is over before the page has opened; a failure goes
  // to pageOpenFailed.
  rate: async (_page, { id }) => void platform.nav.push(`/pages/shop/rate?order_id=${id}`).catch(pageOpenFailed),
  pay: payOrder,
};

export async function runOrderAction(page: OrdersPage, key: string, order: OrderCard): Promise<void> {
  // `key` may be any string. Checking own properties keeps an inherited name such as toString from
  // being run as an action; unknown keys get the toast.
  if (Object.hasOwn(actions, key)) await actions[key as keyof typeof actions](page, order);
  else toast('即将上线');
}
