import { ownOrigin } from '../platform/origin';

/** Settings of the build; without them app, API and media share one origin. */
const { VITE_API_ORIGIN, VITE_MEDIA_ORIGIN, VITE_SHARE_LINK } = import.meta.env as Partial<Record<string, string>>;

const apiOrigin = VITE_API_ORIGIN || ownOrigin;

export const apiBaseUrl = `${apiOrigin}/api`;

/** Relative addresses of avatars, goods and pictures inside rich texts are found here. */
export const mediaOrigin = VITE_MEDIA_ORIGIN || apiOrigin;

/** Where a shared link leads when the server names none. Only https addresses on a public host are ever shared. */
export const shareBaseLink = VITE_SHARE_LINK || 'https://varnelo.example/';

export const appName = 'Varnelo';

export const appVersion = { name: '1.0.228', code: '337' } as const;
