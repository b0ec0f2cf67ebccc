import type { FastifyRequest } from 'fastify';

const GROUPS = 8;
const GROUPS_OF_NETWORK = 4;

/**
 * Whom limits count: the visitor's address, or of an IPv6 address its first half. The other half a visitor chooses freely, and may take another one
 * for each request.
 */
export function networkOf({ ip }: Pick<FastifyRequest, 'ip'>): string {
  const address = ip.replace(/^::ffff:(?=\d+\.)/i, '');
  if (!address.includes(':')) return address;
  const [before = [], after = []] = address.split('::').map((part) => part.split(':').filter(Boolean));
  const left = Array<string>(Math.max(0, GROUPS - before.length - after.length)).fill('0');
  const groups = [...before, ...left, ...after].slice(0, GROUPS_OF_NETWORK);
  return `${groups.map((group) => parseInt(group, 16).toString(16)).join(':')}::/64`;
}

/** The site that an IPv6 network belongs to, as a pattern of all its networks: a /48, of which anybody may rent one. Others stand for themselves. */
export const siteOf = (network: string): string => network.replace(/:[^:]+::\/64$/, ':*');
