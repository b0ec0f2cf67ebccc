import { type Command, type Commands, printRecord, timeText } from '../command';
import type { Decision } from './aftersale';
import { couponKinds, isCouponType } from './coupons';
import type { Order, Parcel } from './orders';

const MAX_CODES = 1000;
const couponTypes = Object.keys(couponKinds).join('|');

function wholeNumber(word = ''): number {
  if (!/^\d{1,15}$/.test(word)) throw new Error(`"${word}" is no whole number.`);
  return Number(word);
}

function parcelOf(company?: string, trackingNumber?: string): Parcel {
  if (!company || !trackingNumber) throw new Error('A parcel needs its company and its tracking number.');
  return { company, trackingNumber };
}

const recipientOf = ({ consignee, mobile, address }: Order): string => `${consignee} ${mobile} ${address}`;

const display = (isOpen: boolean, does: string): Command => ({
  does,
  run({ shop }) {
    shop.goods.setOpen(isOpen);
    console.log(isOpen ? 'Open.' : 'Closed.');
  },
});

const decision = (decided: Decision, does: string): Command => ({
  words: '<request> [remark]',
  does,
  run({ shop }, request, ...remark) {
    shop.aftersale.decide(wholeNumber(request), decided, remark.join(' ').trim());
    console.log(`The request is ${decided}, and the learner is told.`);
  },
});

export const shopCommands: Commands = {
  'shop open': display(true, 'shows the storefront on the fifth tab'),
  'shop close': display(false, 'shows the learning services in its place'),
  'shop stock': {
    words: '[<good> <pieces>]',
    does: 'lists the goods with their stock, or sets that of one',
    run({ shop: { goods } }, good, pieces) {
      if (good) goods.setStock(wholeNumber(good), wholeNumber(pieces));
      const shown = good ? [goods.get(Number(good))] : goods.list({}, { limit: -1, offset: 0 });
      for (const item of shown) {
        printRecord(`${item.id}  ${item.title}  ${item.stock_available} in stock, ${item.stock_sold} sold`);
      }
    },
  },

  'order list': {
    does: 'parcels to accept (paid_points), to ship (paid) and on their way (shipped)',
    run({ shop }) {
      const orders = shop.orders.underWay();
      for (const order of orders) {
        const { id, createtime, status, title, reminders, request, ship_company: company, tracking_no: number } = order;
        const parcel = number ? `  ${company} ${number}` : '';
        const held = request ? `  after-sale request ${request}` : '';
        printRecord(
          `${id}  ${timeText(createtime)}  ${status}${parcel}${held}  reminders: ${reminders}  ${title}  ${recipientOf(order)}`,
        );
      }
      if (orders.length === 0) console.log('No order is waiting.');
    },
  },
  'order accept': {
    words: '<order>',
    does: 'takes an order on: the learner can no longer cancel it',
    run({ shop }, order) {
      shop.orders.accept(wholeNumber(order));
      console.log('Accepted.');
    },
  },
  'order ship': {
    words: '<order> <company> <tracking number>',
    does: 'notes that an accepted order is on its way, and tells the learner',
    run({ shop }, order, ...parcel) {
      shop.orders.ship(wholeNumber(order), parcelOf(...parcel));
      console.log('Shipped.');
    },
  },
  'order correct': {
    words: '<order> <company> <tracking number>',
    does: 'corrects what was noted of a parcel on its way, and tells the learner',
    run({ shop }, order, ...parcel) {
      shop.orders.correctParcel(wholeNumber(order), parcelOf(...parcel));
      console.log('Corrected.');
    },
  },
  'order trace': {
    words: '<order> <text>',
    does: 'notes where a parcel is now',
    run({ shop }, order, ...text) {
      const station = text.join(' ').trim();
      if (!station) throw new Error('The trace has no text.');
      shop.orders.trace(wholeNumber(order), station);
      console.log('Noted.');
    },
  },

  'aftersale list': {
    does: 'requests to decide on (pending) and to complete (approved)',
    run({ shop }) {
      const open = shop.aftersale.open();
      for (const { id, createtime, status, type, order, reason, description } of open) {
        const about = `order ${order.id} (${order.status}) ${order.title}`;
        const to = type === 'exchange' && order.item_type === 'physical' ? `  to ${recipientOf(order)}` : '';
        printRecord(`${id}  ${timeText(createtime)}  ${status}  ${type}  ${about}  ${reason}  ${description}${to}`);
      }
      if (open.length === 0) console.log('No request is open.');
    },
  },
  'aftersale approve': decision('approved', 'agrees to a request'),
  'aftersale reject': decision('rejected', 'turns a request down'),
  'aftersale complete': decision('completed', 'ends an approved request; a refund or return gives the points back'),
  'aftersale ship': {
    words: '<request> <company> <tracking number>',
    does: 'ends an approved exchange: notes that its parcel is on its way, and tells the learner',
    run({ shop }, request, ...parcel) {
      shop.aftersale.exchange(wholeNumber(request), parcelOf(...parcel));
      console.log('Shipped.');
    },
  },

  'coupon issue': {
    words: `<${couponTypes}> [how many]`,
    does: 'prints new codes, which cannot be looked up later',
    run({ shop }, type = '', count = '1') {
      if (!isCouponType(type)) throw new Error(`A coupon is one of ${couponTypes}.`);
      if (wholeNumber(count) > MAX_CODES) throw new Error(`At most ${MAX_CODES} codes at once.`);
      for (let issued = 0; issued < Number(count); issued += 1) console.log(shop.coupons.issue(type));
    },
  },
};
