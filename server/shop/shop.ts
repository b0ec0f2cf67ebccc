/*
 * Builds the stores of the mall and ties them together. Goods, coupons and orders come first,
 * because later stores are given these same instances. It also registers two reasons that hold up
 * the deletion of an account: orders under way and open after-sale requests.
 */
import { Addresses } from './addresses';
import { Aftersale } from './aftersale';
import { Cart } from './cart';
import { Coupons } from './coupons';
import { GoodsFavorites } from './favorites';
import { Goods } from './goods';
import type { Neighbours } from './neighbours';
import { Orders } from './orders';
import { Purchases } from './purchases';
import { GoodsReviews } from './reviews';

/** The stores of the mall. */
export function openShop(house: Neighbours) {
  const { db, clock, accountDeletions } = house;
  const goods = new Goods(db, clock);
  const coupons = new Coupons(db, clock);
  const orders = new Orders(house, goods);
  const aftersale = new Aftersale(house, orders, coupons);

  // Undefined for an empty list means that there is nothing to wait for; ids 3 and 8 end the text
  // with ": 3, 8".
  const naming = (what: string, ids: number[]) => (ids.length > 0 ? `${what}: ${ids.join(', ')}` : undefined);
  accountDeletions.holdUpWhen((userId) =>
    naming('orders are under way, which "order deliver" or "order cancel" ends', orders.underWayTo(userId)),
  );
  accountDeletions.holdUpWhen((userId) => naming('after-sale requests are open', aftersale.openOf(userId)));

  return {
    goods,
    coupons,
    orders,
    aftersale,
    addresses: new Addresses(db),
    cart: new Cart(house, goods),
    favorites: new GoodsFavorites(db, goods),
    purchases: new Purchases(house, goods, coupons),
    reviews: new GoodsReviews(house, orders),
  };
}

/**
 * Derived from the returned object, so a store added there appears in the type by itself.
 */
export type Shop = ReturnType<typeof openShop>;
