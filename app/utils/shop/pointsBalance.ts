import type { PointsAccount } from '../../../contract/points';
import { shopApi } from '../../api/shopApi';
import { recordOf } from '../records/fields';
import { UNKNOWN } from '../statistics/figures';
import { amountOf, groupedNumber } from './prices';

/** `undefined` for one that is not known. */
export const balanceText = (balance: number | undefined): string =>
  balance === undefined ? UNKNOWN : groupedNumber(balance);

/** `undefined` when it could not be had, which the log notes under `tag`. */
export async function loadPointsBalance(tag: string): Promise<number | undefined> {
  try {
    return amountOf(recordOf<PointsAccount>((await shopApi.getPointsAccount()).data).balance);
  } catch (error) {
    console.error(tag, error);
    return undefined;
  }
}
