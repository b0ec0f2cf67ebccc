/*
 * Checks that an order id with slashes is encoded into a single path step, and that a bare ".." is
 * refused before sending.
 */
import { expect, it } from 'vitest';
import { succeed } from '../../platform/fake/fakePlatform';
import { newPhone } from '../testing/openPage';
import { shopApi } from './shopApi';

it('keeps an order number from an address within its own step of the path', async () => {
  const phone = newPhone();
  phone.answer('/shop/orders/id/..%2F..%2Fuser%2Flogout/confirm-receipt', succeed());
  await shopApi.confirmReceipt('../../user/logout');
  // Encoding leaves dots unchanged, so this id needs a refusal.
  await expect(shopApi.confirmReceipt('..')).rejects.toThrow('path_step_invalid');
  expect(phone.requests).toHaveLength(1);
});
