import type { Routes } from '../app';

/** What a phone asks about the app itself, before anybody has logged in. */
export const siteRoutes: Routes = (api) => {
  // The app comes from this server: whoever opens it has the newest version.
  api.get('/app_update/check', { config: { guests: true } }, async () => ({ update_available: 0 }));

  // No links: an address on this machine is of no use to anybody else, and the app then shares its own web address.
  api.get('/h5/shareConfig', { config: { guests: true } }, async () => ({
    title: 'Varnelo',
    description: '查词、背词、刷题、跟读，陪你学好日语。',
    link: '',
    scene_links: {},
  }));
};
