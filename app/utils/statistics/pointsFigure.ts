import type { PointsAccount } from '../../../contract/points';
import { shopApi } from '../../api/shopApi';
import { recordOf, wordIn } from '../records/fields';

/** `null` when the answer has no number for it: that is no balance of 0. */
export async function readPointsFigure(): Promise<number | null> {
  const balance = wordIn(recordOf<PointsAccount>((await shopApi.getPointsAccount()).data), 'balance');
  return balance !== '' && Number.isFinite(Number(balance)) ? Number(balance) : null;
}
