/*
 * Maps shop, points and after-sale calls to server paths. Fixed paths whose fields the caller
 * chooses come ready-made from `endpointsBelow`; the others are written out to set defaults, name
 * the fields or build a path from an id. Ids within a path go through `pathStep`, whereas ids in a
 * query or body are sent as plain values.
 */
import { endpointsBelow, pathStep } from './request/endpoints';
import { apiGet, apiPost, type Parameters, type RequestOptions } from './request/request';

/**
 * The base is the root because the names below reach into both `shop/` and `aftersale/`.
 */
const { get, post } = endpointsBelow('/');

type Id = number | string;

/**
 * `pathStep` throws on an id such as "..". The methods that use these paths are async, so their
 * callers see a rejection and need no try around the call itself.
 */
const itemPath = (id: Id) => `/shop/items/id/${pathStep(id)}`;
const orderPath = (id: Id) => `/shop/orders/id/${pathStep(id)}`;

/** The mall, and the learner's points. */
export const shopApi = {
  getPointsAccount: () => apiGet('/points/account'),
  // The paging is part of the path here, not the query: the defaults give
  // `/points/log/type/all/page/1/page_size/20`.
  getPointsLog: async (type: 'all' | 'earn' | 'spend' = 'all', page = 1, pageSize = 20) =>
    apiGet(`/points/log/type/${pathStep(type)}/page/${pathStep(page)}/page_size/${pathStep(pageSize)}`),

  // The filters are spread last, so a `page` or `page_size` among them replaces the argument.
  getShopItems: (page = 1, page_size = 20, filters: Parameters = {}) =>
    apiGet('/shop/items', { page, page_size, ...filters }),
  getDisplayConfig: (options?: RequestOptions) => apiGet('/shop/displayConfig', {}, options),
  getSeckillCurrent: (options?: RequestOptions) => apiGet('/shop/seckillCurrent', {}, options),
  getShopItemDetail: async (id: Id) => apiGet(itemPath(id)),

  redeemOrder: post('shop/orders/redeem'),
  getShopOrders: (page = 1, page_size = 20) => apiGet('/shop/orders', { page, page_size }),
  getShopOrderDetail: async (id: Id) => apiGet(orderPath(id)),
  // The id is in the path and only the reason in the body; `deleteOrder` and its neighbours send
  // the id as `order_id` instead.
  cancelOrder: async (id: Id, reason = 'user_cancel') => apiPost(`${orderPath(id)}/cancel`, { reason }),
  confirmReceipt: async (id: Id) => apiPost(`${orderPath(id)}/confirm-receipt`),
  deleteOrder: (order_id: Id) => apiPost('/shop/deleteorder', { order_id }),
  remindShip: (order_id: Id) => apiPost('/shop/remindship', { order_id }),
  changeOrderAddress: (order_id: Id, address_id: Id) => apiPost('/shop/changeaddress', { order_id, address_id }),

  toggleFavorite: (item_id: Id) => apiPost('/shop/favoriteToggle', { item_id }),
  getFavorites: (page = 1, page_size = 20, options?: RequestOptions) =>
    apiGet('/shop/favorites', { page, page_size }, options),
  getCoupons: (status: 'unused' | 'used' | 'expired' = 'unused', options?: RequestOptions) =>
    apiGet('/shop/coupons', { status }, options),
  redeemCoupon: (code: string) => apiPost('/shop/couponRedeem', { code }),

  getAddresses: () => apiGet('/shop/addresses'),
  saveAddress: post('shop/addressSave'),
  deleteAddress: (id: Id) => apiPost('/shop/addressDelete', { id }),

  getCart: (options?: RequestOptions) => apiGet('/shop/cart', {}, options),
  // Without a `client_token` the field is missing from the body, since JSON leaves out undefined
  // values.
  addToCart: (item_id: Id, qty = 1, client_token?: string) => apiPost('/shop/cartAdd', { item_id, qty, client_token }),
  updateCart: post('shop/cartUpdate'),
  // The ids travel as one text: [3, 7] becomes "3,7", and an empty list becomes an empty text that
  // is still sent.
  removeCart: (itemIds: readonly Id[]) => apiPost('/shop/cartRemove', { item_ids: itemIds.join(',') }),
  getCheckoutConfig: () => apiGet('/shop/checkoutConfig'),
  payOrder: post('shop/payorder'),

  aftersaleApply: post('aftersale/apply'),
  aftersaleList: get('aftersale/lists'),
  aftersaleCancel: (id: Id) => apiPost('/aftersale/cancel', { id }),
  getShopComments: get('shop/comments'),
  submitComment: post('shop/comment'),

  // Our server has no endpoint for these, and no page calls them.
  payShipFee: async (id: Id, pay_channel = 'wechat') => apiPost(`${orderPath(id)}/pay-shipfee`, { pay_channel }),
  createOrder: post('shop/createOrder'),
  createOrderFromCart: post('shop/createordercart'),
};
