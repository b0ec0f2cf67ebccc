/*
 * Connects the mall's HTTP paths with its stores. The schemas bound what a request may contain,
 * and the handlers pass the learner's id with the checked values to a store, which applies the
 * rules of the mall. shopRoutes registers the five groups on the same api, each taking the stores
 * it needs from the house.
 */
import { Type } from 'typebox';
import {
  addressLengths,
  aftersaleReasons,
  type AftersaleType,
  aftersaleTypes,
  CASH_CHECKOUT_CLOSED,
  type CheckoutConfig,
  couponStatuses,
  MAX_AFTERSALE_LENGTH,
  MAX_REVIEW_LENGTH,
  type ShopItemDetail,
  shopSorts,
} from '../../contract/shop';
import { Guesses } from '../accounts/guesses';
import { Id, IdList, idsIn } from '../http/ids';
import { pageQuery, sliceOf } from '../http/paging';
import { Refusal } from '../http/refusal';
import { networkOf } from '../http/network';
import type { Routes } from '../http/routes';

const Flag = Type.Enum([0, 1]);
const Quantity = Type.Integer({ minimum: 1 });
/** The same again for a request that is repeated. */
const ClientToken = Type.Optional(Type.String({ maxLength: 100 }));
/**
 * A field left out becomes an empty text and is not refused here, so whether it may be blank is
 * for the store to decide, as addressIn does for a purchase.
 */
const Text = (maxLength: number) => Type.String({ maxLength, default: '' });

const guests = { guests: true };
const paged = { schema: { querystring: Type.Object(pageQuery) } };
const byId = { schema: { body: Type.Object({ id: Id }) } };
/**
 * The same as byId but for the field name, which is order_id on these paths.
 */
const byOrder = { schema: { body: Type.Object({ order_id: Id }) } };
/**
 * The text equals the refusal in Orders.own, so an id of the wrong form reads like an order that
 * does not exist.
 */
const orderInPath = { config: { invalidText: '订单不存在' }, schema: { params: Type.Object({ id: Id }) } };

const goodsRoutes: Routes = (api, { shop: { goods, favorites, purchases, reviews }, points }) => {
  api.get('/shop/displayConfig', { config: guests }, async () => goods.displayConfig());

  api.get('/shop/seckillCurrent', { config: guests }, async () => ({ seckill: goods.offer() }));

  api.get(
    '/shop/items',
    {
      config: guests,
      schema: {
        querystring: Type.Object({
          ...pageQuery,
          category: Type.Optional(Type.String()),
          keyword: Type.Optional(Type.String()),
          sort: Type.Optional(Type.Enum(shopSorts)),
        }),
      },
    },
    async ({ query }) => ({ list: goods.list(query, sliceOf(query)) }),
  );

  api.get(
    '/shop/items/id/:id',
    { config: { ...guests, invalidText: '商品不存在或已下架' }, schema: { params: Type.Object({ id: Id }) } },
    async ({ learner, params }): Promise<ShopItemDetail> => {
      const item = goods.get(params.id);
      const description = purchases.descriptionFor(learner.id, item);
      // The description must follow the spread of item, so that it replaces the general one:
      // buyers of a sheet get the full text with it.
      return {
        item: { ...item, description, is_faved: favorites.has(learner.id, item.id) ? 1 : 0 },
        current_points: points.balance(learner.id),
      };
    },
  );

  api.get(
    '/shop/comments',
    { config: guests, schema: { querystring: Type.Object({ item_id: Id, ...pageQuery }) } },
    async ({ query }) => reviews.list(query.item_id, sliceOf(query)),
  );

  api.get('/shop/favorites', paged, async ({ learner, query }) => favorites.list(learner.id, sliceOf(query)));

  // The app gets 1 or 0, as with is_faved above, and not a boolean.
  api.post('/shop/favoriteToggle', { schema: { body: Type.Object({ item_id: Id }) } }, async ({ learner, body }) => ({
    faved: Number(favorites.toggle(learner.id, body.item_id)),
  }));
};

const cartRoutes: Routes = (api, { shop: { cart } }) => {
  api.get('/shop/cart', async ({ learner }) => cart.read(learner.id));

  // Without a quantity one piece is added. The token goes along so that the cart can recognise a
  // repeated request.
  api.post(
    '/shop/cartAdd',
    { schema: { body: Type.Object({ item_id: Id, qty: Type.Optional(Quantity), client_token: ClientToken }) } },
    async ({ learner, body }) => cart.add(learner.id, body.item_id, body.qty ?? 1, body.client_token),
  );

  // One path for two jobs, which is why no field is required. With all set to 1 the whole cart is
  // selected, or deselected if selected is 0, and qty is ignored; otherwise one good is changed,
  // with 0 in place of a missing item_id.
  api.post(
    '/shop/cartUpdate',
    { schema: { body: Type.Partial(Type.Object({ item_id: Id, all: Flag, selected: Flag, qty: Quantity })) } },
    async ({ learner, body }) =>
      body.all ? cart.selectAll(learner.id, body.selected ?? 1) : cart.change(learner.id, body.item_id ?? 0, body),
  );

  api.post('/shop/cartRemove', { schema: { body: Type.Object({ item_ids: IdList }) } }, async ({ learner, body }) =>
    cart.remove(learner.id, idsIn(body.item_ids)),
  );
};

const checkoutRoutes: Routes = (api, { shop: { addresses, coupons }, clock, points }) => {
  // Created once when the routes are registered, so that the counts last from one request to the
  // next.
  const guesses = new Guesses(clock);

  api.get('/shop/addresses', async ({ learner }) => ({ list: addresses.list(learner.id) }));

  // The schema limits only the lengths, and lets the phone be twice as long as
  // addressLengths.phone; a missing id arrives as 0.
  api.post(
    '/shop/addressSave',
    {
      schema: {
        body: Type.Object({
          id: Type.Integer({ minimum: 0, default: 0 }),
          name: Text(addressLengths.name),
          phone: Text(2 * addressLengths.phone),
          region: Text(100),
          detail: Text(addressLengths.detail),
          is_default: Type.Enum([0, 1], { default: 0 }),
        }),
      },
    },
    async ({ learner, body }) => ({ id: addresses.save(learner.id, body) }),
  );

  api.post('/shop/addressDelete', byId, async ({ learner, body }) => addresses.remove(learner.id, body.id));

  api.get(
    '/shop/coupons',
    { schema: { querystring: Type.Object({ status: Type.Enum(couponStatuses, { default: 'unused' }) }) } },
    async ({ learner, query }) => coupons.wallet(learner.id, query.status),
  );

  api.post('/shop/couponRedeem', { schema: { body: Type.Object({ code: Type.String() }) } }, async (request) => {
    const network = networkOf(request);
    // Counted before the code is tried and forgiven only once redeem has returned. A code on which
    // redeem throws skips the last line and leaves its count standing, which is what slows down
    // guessing.
    guesses.count(network);
    coupons.redeem(request.learner.id, request.body.code);
    guesses.forgive(network);
  });

  // Only the balance depends on the learner; the other values are fixed here.
  api.get('/shop/checkoutConfig', async ({ learner }): Promise<CheckoutConfig> => ({
    points_deduct_enabled: 1,
    points_per_yuan: 100,
    max_deduct_ratio: 0.5,
    balance: points.balance(learner.id),
  }));

  // Refuses whatever is sent, so it needs no schema.
  api.post('/shop/payorder', async () => {
    throw new Refusal(CASH_CHECKOUT_CLOSED);
  });
};

const orderRoutes: Routes = (api, { shop: { addresses, orders, purchases, reviews } }) => {
  // The address fields are optional here, because goods with a benefit are bought without one; for
  // other goods addressIn refuses blanks and checks the form of the number. A quantity above 1
  // passes the schema and is refused by the purchase itself.
  api.post(
    '/shop/orders/redeem',
    {
      schema: {
        body: Type.Object({
          item_id: Id,
          qty: Type.Optional(Quantity),
          client_token: ClientToken,
          expected_points: Type.Optional(Type.Integer()),
          consignee: Text(addressLengths.name),
          mobile: Text(2 * addressLengths.phone),
          detail: Text(addressLengths.detail),
        }),
      },
    },
    async ({ learner, body }) => purchases.redeem(learner.id, body),
  );

  api.get('/shop/orders', paged, async ({ learner, query }) => ({ list: orders.list(learner.id, sliceOf(query)) }));

  api.get('/shop/orders/id/:id', orderInPath, async ({ learner, params }) => orders.detail(learner.id, params.id));

  api.post('/shop/orders/id/:id/cancel', orderInPath, async ({ learner, params }) =>
    orders.cancel(learner.id, params.id),
  );

  api.post('/shop/orders/id/:id/confirm-receipt', orderInPath, async ({ learner, params }) =>
    orders.confirmReceipt(learner.id, params.id),
  );

  // Nothing is deleted: the order is marked hidden and remains visible to the operator.
  api.post('/shop/deleteorder', byOrder, async ({ learner, body }) => orders.hide(learner.id, body.order_id));

  api.post('/shop/remindship', byOrder, async ({ learner, body }) => orders.remind(learner.id, body.order_id));

  // The phone sends the id of a saved address, which is looked up with the learner's own id. Its
  // text is copied into the order, so a later edit of the saved address does not reach the order.
  api.post(
    '/shop/changeaddress',
    { schema: { body: Type.Object({ order_id: Id, address_id: Id }) } },
    async ({ learner, body }) =>
      orders.changeAddress(learner.id, body.order_id, addresses.own(learner.id, body.address_id)),
  );

  // The range of the rating is checked only here, as rate stores the number unchanged. images is a
  // single text of addresses joined with commas; rate hands it on with the limit on the number of
  // photos.
  api.post(
    '/shop/comment',
    {
      config: { publishes: true },
      schema: {
        body: Type.Object({
          order_id: Id,
          rating: Type.Integer({ minimum: 1, maximum: 5 }),
          content: Text(MAX_REVIEW_LENGTH),
          images: Text(4000),
        }),
      },
    },
    async ({ learner, body }) => reviews.rate(learner.id, body),
  );
};

const aftersaleRoutes: Routes = (api, { shop: { aftersale } }) => {
  // Object.keys gives plain strings, so Type.Unsafe restores the narrower type for the handler,
  // while the enum still checks the value at run time.
  api.post(
    '/aftersale/apply',
    {
      schema: {
        body: Type.Object({
          order_id: Id,
          type: Type.Unsafe<AftersaleType>(Type.Enum(Object.keys(aftersaleTypes))),
          reason: Type.Enum(aftersaleReasons),
          description: Text(MAX_AFTERSALE_LENGTH),
        }),
      },
    },
    async ({ learner, body }) => ({ id: aftersale.apply(learner.id, body) }),
  );

  api.get('/aftersale/lists', paged, async ({ learner, query }) => aftersale.list(learner.id, sliceOf(query)));

  api.post('/aftersale/cancel', byId, async ({ learner, body }) => aftersale.withdraw(learner.id, body.id));
};

export const shopRoutes: Routes = (api, house) => {
  // A new group of routes has to be added to this list to be reachable.
  for (const routes of [goodsRoutes, cartRoutes, checkoutRoutes, orderRoutes, aftersaleRoutes]) routes(api, house);
};
