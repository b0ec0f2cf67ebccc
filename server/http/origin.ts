import type { FastifyRequest } from 'fastify';
import type { Settings } from '../settings';

/**
 * Where visitors reach this server, for the few addresses that must be whole. Without the setting it is what the request says, which is wrong behind
 * a proxy that does not pass on what it was asked.
 */
export const originOf = (
  { origin }: Pick<Settings, 'origin'>,
  { protocol, host }: Pick<FastifyRequest, 'protocol' | 'host'>,
): string => origin ?? `${protocol}://${host}`;
