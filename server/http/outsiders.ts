import { isForwarded } from '../phone/frame';
import type { Settings } from '../settings';
import type { App } from './routes';

const LOOPBACK = /^(localhost|127\.[\d.]+|::1)$/;

/** Tells an operator who lets others in what is still missing for that. */
export function warnOfOutsiders(app: App, { host, messageGateway }: Settings): void {
  if (!messageGateway && !LOOPBACK.test(host))
    console.warn('VARNELO_MESSAGE_GATEWAY is not set: no code reaches other machines, so nobody can log in there.');

  let isTold = false;
  app.addHook('onRequest', async (request) => {
    // Of a trusted proxy that names its visitor there are two addresses.
    if (isTold || !isForwarded(request) || (request.ips?.length ?? 1) > 1) return;
    isTold = true;
    console.warn(
      `The proxy at ${request.socket.remoteAddress} calls for visitors whom the server does not know: its limits take all of them for one. ` +
        'Let it send X-Forwarded-For, and name it in VARNELO_TRUSTED_PROXY.',
    );
  });
}
