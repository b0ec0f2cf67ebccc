import { ownOrigin } from '../platform/origin';

/** Settings of the build; without them, as for a script that borrows a module, app, API and media share one origin. */
const {
  VITE_API_ORIGIN,
  VITE_MEDIA_ORIGIN,
  VITE_EXAM_PICTURE_ORIGIN,
  VITE_SHARE_LINK,
  VITE_SUPPORT_EMAIL,
  VITE_PROFILE_LINK,
  VITE_PROFILE_HOSTS,
  VITE_TEST_MOBILE,
} = (import.meta.env ?? {}) as Partial<Record<string, string>>;

const apiOrigin = VITE_API_ORIGIN || ownOrigin;

export const apiBaseUrl = `${apiOrigin}/api`;

/** Relative addresses of avatars, goods and pictures inside rich texts are found here. */
export const mediaOrigin = VITE_MEDIA_ORIGIN || apiOrigin;

/** Where the pictures of exam papers may lie besides the API's own origin. */
export const illustrationOriginAllowList: readonly string[] = VITE_EXAM_PICTURE_ORIGIN
  ? [VITE_EXAM_PICTURE_ORIGIN]
  : [];

/** Where a shared link leads when the server names none. */
export const shareBaseLink = VITE_SHARE_LINK || `${ownOrigin}/`;

/** Shown where the server names no address of the customer service, or still the retired one. */
export const defaultSupportEmail = VITE_SUPPORT_EMAIL || 'support@varnelo.example';
export const retiredSupportEmail = 'service@varnelo.example';

/** The operator's page on 小红书; an install has none unless it is built with one. */
export const officialProfileLink = VITE_PROFILE_LINK || '';

/** Where that link may lead: the site's own host first, then those of its short links. */
export const profileHosts = (VITE_PROFILE_HOSTS || '').toLowerCase().split(',').filter(Boolean);

/** The number that the page for trying out the API logs in with. */
export const testMobile = VITE_TEST_MOBILE || '13800138000';

export const appName = 'Varnelo';

export const appVersion = { name: '1.0.228', code: '337' } as const;
