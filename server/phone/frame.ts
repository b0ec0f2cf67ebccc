import type { FastifyRequest } from 'fastify';
import { browserCookie } from '../http/browserCookie';

/** By these headers a proxy on this machine tells that it calls for somebody else. */
const FORWARDING = /forwarded|^via$|(real|client|connecting)-ip$|^x-original-/;

export const isForwarded = ({ headers }: Pick<FastifyRequest, 'headers'>): boolean =>
  Object.keys(headers).some((name) => FORWARDING.test(name));

/** By it a phone frame is known, so that only the frame itself gets its messages. Where the app runs outside of one there is none. */
export const frameCookie = browserCookie('varnelo_phone');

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
