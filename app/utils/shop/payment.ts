import { platform } from '../../../platform/current';
import { shopApi } from '../../api/shopApi';
import type { ActionSheetHost } from '../../mixins/actionSheetMixin';
import { type FieldsOf, recordOf } from '../records/fields';

type Page = Pick<ActionSheetHost, 'actionSheetDlgOpen'>;
type Channel = 'wechat' | 'alipay';

const channels = [
  { key: 'wechat', name: '微信支付' },
  { key: 'alipay', name: '支付宝' },
] as const;

const chooseChannel = (page: Page): Promise<Channel | undefined> =>
  new Promise((resolve) =>
    page.actionSheetDlgOpen({
      itemList: channels.map(({ name }) => name),
      success: ({ tapIndex }) => resolve(channels[tapIndex]?.key),
      fail: () => resolve(undefined),
    }),
  );

/** Cash payments are closed: no server of ours answers so yet. */
type PaymentFields = FieldsOf<{ paid: boolean; pay_payload: unknown }>;

async function invokePayment(channel: Channel, payload: unknown): Promise<boolean> {
  const { native } = platform;
  if (!native?.requestPayment) return false;
  try {
    await native.requestPayment(
      channel === 'wechat'
        ? { provider: 'wxpay', orderInfo: payload }
        : { provider: 'alipay', orderInfo: recordOf<{ order_string: string }>(payload).order_string },
    );
    return true;
  } catch {
    return false;
  }
}

/**
 * Answers whether the order was paid, and tells the learner; rejects when the server would not begin the payment. The new state of the order is
 * the server's to say.
 */
export async function doPay(page: Page, orderId: number, asksChannel: boolean): Promise<boolean> {
  const channel = asksChannel ? await chooseChannel(page) : 'wechat';
  if (!channel) return false;
  const result = recordOf<PaymentFields>((await shopApi.payOrder({ order_id: orderId, pay_channel: channel })).data);
  const paid = result.paid === true || (await invokePayment(channel, result.pay_payload));
  platform.ui.toast(paid ? { title: '支付成功', icon: 'success' } : { title: '支付未完成' });
  return paid;
}
