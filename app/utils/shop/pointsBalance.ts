import type { PointsAccount } from '../../../contract/points';
import { shopApi } from '../../api/shopApi';
import { recordOf } from '../records/fields';
import { amountOf } from './prices';

/** `undefined` when it could not be had, which the log notes under `tag`. */
export async function loadPointsBalance(tag: string): Promise<number | undefined> {
  try {
    return amountOf(recordOf<PointsAccount>((await shopApi.getPointsAccount()).data).balance);
  } catch (error) {
    console.error(tag, error);
    return undefined;
  }
}
