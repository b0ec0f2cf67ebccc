import { apiGet } from './request';

export const bannerApi = {
  list: (scene = 'home', limit = 10) => apiGet('/banner/list', { scene, limit }),
};
