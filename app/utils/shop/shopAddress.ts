/*
 * Loads the learner's addresses and fills every field, with is_default brought down to exactly 1
 * or 0.
 */
import type { ShopAddress } from '../../../contract/shop';
import { shopApi } from '../../api/shopApi';
import { type FieldsOf, recordOf, recordsOf, textIn } from '../records/fields';
import { positiveId } from '../records/positiveId';

export const readAddress = (row: FieldsOf<ShopAddress>): ShopAddress => ({
  id: positiveId(row.id),
  name: textIn(row, 'name'),
  phone: textIn(row, 'phone'),
  region: textIn(row, 'region'),
  detail: textIn(row, 'detail'),
  is_default: Number(row.is_default) ? 1 : 0,
});

export async function loadAddresses(): Promise<ShopAddress[]> {
  const { data } = await shopApi.getAddresses();
  // The rows may be the answer's data itself or lie in its `list`; both shapes go through the same
  // reader.
  return recordsOf(Array.isArray(data) ? data : recordOf<{ list: ShopAddress[] }>(data).list).map(readAddress);
}
