/*
 * Asks for banners; without arguments the query is `scene=home` and `limit=10`.
 */
import { apiGet } from './request/request';

export const bannerApi = {
  list: (scene = 'home', limit = 10) => apiGet('/banner/list', { scene, limit }),
};
