/*
 * Gives an operator the commands by which the shop is run: opening it, stock, orders, after-sale
 * requests and coupon codes. A command turns its typed words into checked values, hands them to
 * the part of the shop concerned and prints the result; the rules on what an order or request
 * allows are left to those parts. Commands on a single order are built by one helper, and those
 * that end an order get a second one around it, which asks for the learner's id too. A wrong word
 * throws before anything is changed.
 */
import { nameAndId } from '../accounts/learnersNamed';
import { type Command, type Commands, printRecord, timeText } from '../command';
import type { House } from '../house';
import type { Decision } from './aftersale';
import { couponKinds, isCouponType } from './coupons';
import type { Order, Orders, Parcel } from './orders';

const MAX_CODES = 1000;
/**
 * Serves both as the usage text and in the error message, so a new kind of coupon shows up in both
 * by itself.
 */
const couponTypes = Object.keys(couponKinds).join('|');

/**
 * A missing word becomes the empty text and is refused like any other. Signs, points and spaces
 * fail too, while 0 passes. Fifteen digits stay below the largest integer that a number holds
 * exactly, so no id gets rounded into another.
 */
function wholeNumber(word = ''): number {
  if (!/^\d{1,15}$/.test(word)) throw new Error(`"${word}" is no whole number.`);
  return Number(word);
}

function parcelOf(company?: string, trackingNumber?: string): Parcel {
  if (!company || !trackingNumber) throw new Error('A parcel needs its company and its tracking number.');
  return { company, trackingNumber };
}

const orderText = (house: House, { id, title, user_id: userId }: Order): string =>
  `order ${id}, ${title} for ${nameAndId(house, userId)}`;

interface OrderStep {
  /** What stands behind the number of the order. */
  words?: string;
  /**
   * Shown as the description of the command.
   */
  does: string;
  /**
   * Opens the line printed after success, as in "Shipped: order 12, ...".
   */
  done: string;
  /**
   * Does the work. `words` are those typed after the order's number, or after the learner's id
   * where that is asked for. Throwing here keeps the success line from being printed.
   */
  take(orders: Orders, id: number, words: string[]): void;
}

/** Says what was done, and for whom: an operator who took one number for another shall see it. */
const orderStep = ({ words = '', does, done, take }: OrderStep): Command => ({
  words: `<order> ${words}`.trim(),
  does,
  run(house, typed, ...rest) {
    const { orders } = house.shop;
    const id = wholeNumber(typed);
    take(orders, id, rest);
    // The order is read after the step, and from the number that was used, so the line names the
    // order really touched.
    printRecord(`${done}: ${orderText(house, orders.get(id))}.`);
  },
});

/** Ends an order for good: the learner's id beside its number keeps a wrong one from ending somebody else's. */
const lastStep = (command: string, { words = '', ...step }: OrderStep): Command => {
  // The plain step is built first and its `run` taken out, to be called once the learner's id has
  // been compared. The usage becomes, for a cancellation, `<order> <learner> [reason]`.
  const { run, ...rest } = orderStep({ ...step, words: `<learner> ${words}`.trim() });
  return {
    ...rest,
    // Without the learner's id nothing is changed, and the error gives the whole command to type:
    // `order deliver 12` for an order of learner 7 answers with "order deliver 12 7".
    run(house, typed, learner, ...more) {
      const order = house.shop.orders.get(wholeNumber(typed));
      // Compared as text, so a missing id differs as well, and "07" is not 7.
      if (learner !== String(order.user_id))
        throw new Error(`That is ${orderText(house, order)}. To go on: ${command} ${order.id} ${order.user_id}`);
      // The learner's id is dropped here; otherwise it would end up as the first word of a
      // cancellation's reason.
      return run(house, typed!, ...more);
    },
  };
};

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
  // The remark may be several words, which are joined again; with none it is the empty text.
  run(house, request, ...remark) {
    const order = house.shop.aftersale.decide(wholeNumber(request), decided, remark.join(' ').trim());
    printRecord(`The request on ${orderText(house, order)} is ${decided}, and the learner is told.`);
  },
});

export const shopCommands: Commands = {
  'shop open': display(true, 'shows the storefront on the fifth tab'),
  'shop close': display(false, 'shows the learning services in its place'),
  'shop stock': {
    words: '[<good> <pieces>]',
    does: 'lists the goods with their stock, or sets that of one',
    // Without a good all are listed; the limit of -1 is SQLite's way to say no limit. With a good,
    // the number of pieces must follow, and it replaces the stock instead of adding to it: `shop
    // stock 3 20` leaves good 3 with 20.
    run({ shop: { goods } }, good, pieces) {
      if (good) goods.setStock(wholeNumber(good), wholeNumber(pieces));
      // `Number` is enough here, since `wholeNumber` has already accepted the same word above.
      const shown = good ? [goods.get(Number(good))] : goods.list({}, { limit: -1, offset: 0 });
      for (const item of shown) {
        printRecord(`${item.id}  ${item.title}  ${item.stock_available} in stock, ${item.stock_sold} sold`);
      }
    },
  },

  'order list': {
    does: 'parcels to accept (paid_points), to ship (paid) and on their way (shipped), each with its learner',
    run(house) {
      const orders = house.shop.orders.underWay();
      for (const order of orders) {
        const { id, createtime, status, title, reminders, request, ship_company: company, tracking_no: number } = order;
        // Before shipping there is no tracking number, and the company is left out along with it.
        const parcel = number ? `  ${company} ${number}` : '';
        const held = request ? `  after-sale request ${request}` : '';
        printRecord(
          `${id}  ${timeText(createtime)}  ${status}${parcel}${held}  ${nameAndId(house, order.user_id)}  reminders: ${reminders}  ${title}  ${recipientOf(order)}`,
        );
      }
      if (orders.length === 0) console.log('No order is waiting.');
    },
  },
  'order accept': orderStep({
    does: 'takes an order on: the learner can no longer cancel it',
    done: 'Accepted',
    take: (orders, id) => orders.accept(id),
  }),
  'order ship': orderStep({
    words: '<company> <tracking number>',
    does: 'notes that an accepted order is on its way, and tells the learner',
    done: 'Shipped',
    // The parcel is checked before the order is touched, so a missing tracking number leaves it
    // unshipped.
    take: (orders, id, parcel) => orders.ship(id, parcelOf(...parcel)),
  }),
  'order correct': orderStep({
    words: '<company> <tracking number>',
    does: 'corrects what was noted of a parcel on its way, and tells the learner',
    done: 'Corrected',
    take: (orders, id, parcel) => orders.correctParcel(id, parcelOf(...parcel)),
  }),
  'order trace': orderStep({
    words: '<text>',
    does: 'notes where a parcel is now',
    done: 'Noted',
    take(orders, id, text) {
      const station = text.join(' ').trim();
      // Checked after trimming, so that a text of mere spaces adds no station.
      if (!station) throw new Error('The trace has no text.');
      orders.trace(id, station);
    },
  }),
  'order deliver': lastStep('order deliver', {
    does: 'ends an order whose parcel has arrived, where its learner has not confirmed that, and tells them',
    done: 'Delivered',
    take: (orders, id) => orders.deliver(id),
  }),
  'order cancel': lastStep('order cancel', {
    words: '[reason]',
    does: 'ends an order that cannot be sent or has come back, gives the points back, and tells the learner',
    done: 'Cancelled, and the points given back',
    // The reason is optional and arrives as the empty text when none is typed.
    take: (orders, id, reason) => orders.giveUp(id, reason.join(' ').trim()),
  }),

  'aftersale list': {
    does: 'requests to decide on (pending) and to complete (approved)',
    run({ shop }) {
      const open = shop.aftersale.open();
      for (const { id, createtime, status, type, order, reason, description } of open) {
        const about = `order ${order.id} (${order.status}) ${order.title}`;
        // The recipient is printed just where another parcel has to be sent: for the exchange of a
        // physical good, not for a refund or a virtual good.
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
    // Apart from the other decisions, because this one needs a parcel to note.
    run(house, request, ...parcel) {
      const order = house.shop.aftersale.exchange(wholeNumber(request), parcelOf(...parcel));
      printRecord(`Shipped once more: ${orderText(house, order)}.`);
    },
  },

  'coupon issue': {
    words: `<${couponTypes}> [how many]`,
    does: 'prints new codes, which cannot be looked up later',
    // A type alone prints one code. Type and number are both checked before the first code is
    // made, so a refused call issues none.
    run({ shop }, type = '', count = '1') {
      if (!isCouponType(type)) throw new Error(`A coupon is one of ${couponTypes}.`);
      if (wholeNumber(count) > MAX_CODES) throw new Error(`At most ${MAX_CODES} codes at once.`);
      // Each code must be printed as it is made, since this is the one moment at which it is
      // known.
      for (let issued = 0; issued < Number(count); issued += 1) console.log(shop.coupons.issue(type));
    },
  },
};
