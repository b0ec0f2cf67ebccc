import { Type } from 'typebox';
import type { Routes } from '../http/routes';

/** Pages and the picture that leads to each. */
const banners = [
  { title: '精选文章', image: '/static/hero/shop-hero-banner.png', link: '/pages/article/index', link_type: 'page' },
];

export const bannerRoutes: Routes = (api) => {
  api.get(
    '/banner/list',
    {
      config: { guests: true },
      schema: { querystring: Type.Object({ limit: Type.Integer({ minimum: 1, maximum: 50, default: 10 }) }) },
    },
    async ({ query }) => ({
      list: banners.slice(0, query.limit).map((banner) => ({ ...banner, image_full: banner.image })),
    }),
  );
};
