import type { FastifyRequest } from 'fastify';

/** Where the caller reaches this server, for the addresses that it is given. */
export const originOf = ({ protocol, host }: Pick<FastifyRequest, 'protocol' | 'host'>): string =>
  `${protocol}://${host}`;
