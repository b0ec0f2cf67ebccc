import type { ShopDisplayConfig } from '../../../contract/shop';
import { shopApi } from '../../api/shopApi';
import { recordOf } from '../records/fields';

/** Unless the server says otherwise, the storefront is closed and the sections of the learner's corner are shown. */
export async function loadDisplayConfig(): Promise<ShopDisplayConfig> {
  const answer = await shopApi
    .getDisplayConfig({ silent: true })
    .catch((error: unknown) => console.error('[shop] getDisplayConfig 失败', error));
  const config = recordOf<ShopDisplayConfig>(answer?.data);
  return {
    shop_home_enabled: config.shop_home_enabled === true,
    show_mine_recommendations: config.show_mine_recommendations !== false,
  };
}
