import type { ShopItemDetail } from '../../../contract/shop';
import { shopApi } from '../../api/shopApi';
import { type FieldsOf, isRecord, recordOf } from '../records/fields';
import { amountOf } from './prices';

/** A good, and the learner's balance where the answer tells it. An answer without a good is a failure. */
export async function loadItemDetail(
  id: number,
): Promise<{ item: FieldsOf<ShopItemDetail['item']>; balance: number | undefined }> {
  const answer = await shopApi.getShopItemDetail(id);
  const { item, current_points: points } = recordOf<ShopItemDetail>(answer.data);
  if (!isRecord(item)) throw answer;
  return { item, balance: points === undefined || points === null ? undefined : amountOf(points) };
}
