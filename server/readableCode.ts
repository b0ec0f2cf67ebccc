import { randomInt } from 'node:crypto';

/** Without those that are taken for one another when read aloud or copied by hand. */
const SIGNS = '23456789ABCDEFGHJKMNPQRSTUVWXYZ';

/** A random code for people to pass on. */
export const readableCode = (length: number): string =>
  Array.from({ length }, () => SIGNS[randomInt(SIGNS.length)]).join('');
