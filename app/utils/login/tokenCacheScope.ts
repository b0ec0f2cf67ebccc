/** Whose a record is, where "nobody's" must differ from "not loaded yet". */
export const tokenCacheScope = (token: string): string => (token ? `token:${token}` : 'guest');
