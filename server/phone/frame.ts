import { randomBytes } from 'node:crypto';
import type { FastifyRequest } from 'fastify';

const COOKIE = 'varnelo_phone';
const YEAR_SECONDS = 31_536_000;

/** By these headers a proxy on this machine tells that it calls for somebody else. */
const FORWARDING = /forwarded|^via$|(real|client|connecting)-ip$|^x-original-/;

export const isForwarded = ({ headers }: Pick<FastifyRequest, 'headers'>): boolean =>
  Object.keys(headers).some((name) => FORWARDING.test(name));

/** The phone frame that sent this request, or nothing where the app runs outside of one. */
export function phoneFrame(request: FastifyRequest): string | undefined {
  return new RegExp(`(?:^|;\\s*)${COOKIE}=([0-9a-f]{32})(?:;|$)`).exec(request.headers.cookie ?? '')?.[1];
}

export const newPhoneFrame = (): string => randomBytes(16).toString('hex');

/** Scripts cannot read it and other sites cannot send it, so only the frame itself gets its messages. */
export const phoneFrameCookie = (frame: string): string =>
  `${COOKIE}=${frame}; Path=/; HttpOnly; SameSite=Strict; Max-Age=${YEAR_SECONDS}`;

/**
 * Whether the caller sits at this machine and is no other site. The name it used counts too: a foreign site can point its own name at the
 * loopback address and would then reach us from the visitor's browser. Without its cookie, a window that such a site opens here would make the
 * browser another phone, which gets the messages of this one.
 */
export function callsFromThisMachine(request: FastifyRequest): boolean {
  const { ip, hostname, headers } = request;
  return (
    !isForwarded(request) &&
    /^(?:::ffff:)?127\.|^::1$/.test(ip) &&
    /^(?:localhost|127\.\d+\.\d+\.\d+|\[::1\])$/i.test(hostname) &&
    /^(?:same-origin|none)$/.test(String(headers['sec-fetch-site'] ?? 'none'))
  );
}
