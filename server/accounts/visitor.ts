import type { FastifyReply, FastifyRequest } from 'fastify';
import { browserCookie } from '../http/browserCookie';
import { networkOf } from '../http/network';
import { sha256 } from '../sha256';
import { deviceOf } from './device';

/** Who asks for a code or a login, as far as that can be told before the login. */
export interface Visitor {
  ip: string;
  network: string;
  device: string;
  /** The hash of the mark by which this browser is known again. */
  browser: string;
}

const cookie = browserCookie('varnelo_browser');

/** To be called once for a request: a browser that is new here gets its mark with the answer. */
export function visitorOf(request: FastifyRequest, reply: FastifyReply): Visitor {
  const mark = cookie.of(request) ?? cookie.newMark();
  reply.header('set-cookie', cookie.header(mark));
  return { ip: request.ip, network: networkOf(request), device: deviceOf(request), browser: sha256(mark) };
}
