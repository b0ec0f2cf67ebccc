import { randomBytes } from 'node:crypto';
import type { FastifyRequest } from 'fastify';

const YEAR_SECONDS = 31_536_000;

/** A random mark by which a browser is known again. Scripts cannot read it and other sites cannot send it. */
export const browserCookie = (name: string) => ({
  of: ({ headers }: Pick<FastifyRequest, 'headers'>): string | undefined =>
    new RegExp(`(?:^|;\\s*)${name}=([0-9a-f]{32})(?:;|$)`).exec(headers.cookie ?? '')?.[1],
  newMark: (): string => randomBytes(16).toString('hex'),
  header: (mark: string): string => `${name}=${mark}; Path=/; HttpOnly; SameSite=Strict; Max-Age=${YEAR_SECONDS}`,
});
