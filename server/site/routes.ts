import { Type } from 'typebox';
import type { AppUpdateOffer, ShareConfigAnswer } from '../../contract/site';
import { originOf } from '../http/origin';
import type { Routes } from '../http/routes';
import { readSiteInfo } from './siteInfo';

/** What a phone asks about the app itself, before anybody has logged in. */
export const siteRoutes: Routes = (api, { appUpdates, settings }) => {
  api.get(
    '/app_update/check',
    { config: { guests: true }, schema: { querystring: Type.Object({ version_code: Type.Integer({ default: 0 }) }) } },
    async (request): Promise<AppUpdateOffer | { update_available: 0 }> => {
      const update = appUpdates.newerThan(request.query.version_code);
      if (!update) return { update_available: 0 };
      const { path, bytes, sha1, version_code, version_name, release_notes, force_update } = update;
      return {
        update_available: 1,
        version_code,
        version_name,
        release_notes,
        force_update,
        package_url: originOf(settings, request) + path,
        package_size: bytes,
        package_sha1: sha1,
      };
    },
  );

  api.get('/common/siteInfo', { config: { guests: true } }, readSiteInfo);

  // No links: an address on this machine is of no use to anybody else, and the app then shares its own web address.
  api.get('/h5/shareConfig', { config: { guests: true } }, async (): Promise<ShareConfigAnswer> => ({
    title: 'Varnelo',
    description: '查词、背词、刷题、跟读，陪你学好日语。',
    link: '',
    scene_links: {},
  }));
};
