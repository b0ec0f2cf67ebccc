import type { FastifyRequest } from 'fastify';
import { Type } from 'typebox';
import type { App } from '../http/routes';
import type { House } from '../house';
import { callsFromThisMachine, frameCookie } from '../phone/frame';
import { SimulatedIdentities } from './simulated';

/** What the WeChat and Apple of a simulated phone answer to its apps. A server without the setting has none of it. */
export function identityRoutes(app: App, { identities }: House): void {
  if (!(identities instanceof SimulatedIdentities)) return;

  const frameOf = (request: FastifyRequest): string => {
    const frame = callsFromThisMachine(request) ? frameCookie.of(request) : undefined;
    if (!frame) throw Object.assign(new Error('only for a phone frame on this machine'), { statusCode: 403 });
    return frame;
  };

  app.post('/phone/wechat/authorize', async (request) => ({ code: identities.authorizeWechat(frameOf(request)) }));

  app.post(
    '/phone/apple/authorize',
    { schema: { body: Type.Object({ nonce: Type.String({ pattern: '^[0-9a-f]{64}$' }) }) } },
    async (request) => ({ identity_token: await identities.authorizeApple(frameOf(request), request.body.nonce) }),
  );
}
