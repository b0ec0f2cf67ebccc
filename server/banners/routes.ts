import { Type } from 'typebox';
import type { Banner } from '../../contract/banner';
import type { Routes } from '../http/routes';

/** Pages and the picture that leads to each. To most of them nothing else does. */
const banners: Banner[] = [
  { title: '精选文章', image: '/static/hero/shop-hero-banner.png', link: '/pages/article/index' },
  { title: '笔记社区', image: '/static/hero/notes-banner.png', link: '/pages/community/notes' },
  { title: '疑问互助', image: '/static/hero/questions-banner.png', link: '/pages/community/qa' },
  { title: 'PK 对战', image: '/static/hero/duel-banner.png', link: '/pages/pk/index' },
  { title: '组队背词', image: '/static/hero/team-banner.png', link: '/pages/team/index' },
  { title: '个人主页', image: '/static/hero/profile-banner.png', link: '/pages/profile/index' },
].map((banner) => ({ ...banner, image_full: banner.image, link_type: 'page' }));

export const bannerRoutes: Routes = (api) => {
  /** By learner. The app shows the first of the list only, so each begins it at another place every time. */
  const visits = new Map<number, number>();

  api.get(
    '/banner/list',
    {
      config: { guests: true },
      schema: { querystring: Type.Object({ limit: Type.Integer({ minimum: 1, maximum: 50, default: 10 }) }) },
    },
    async ({ learner, query }) => {
      const visit = visits.get(learner.id) ?? 0;
      visits.set(learner.id, (visit + 1) % banners.length);
      return { list: [...banners.slice(visit), ...banners.slice(0, visit)].slice(0, query.limit) };
    },
  );
};
