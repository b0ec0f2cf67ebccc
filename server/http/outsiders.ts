import { isForwarded } from '../phone/frame';
import type { Settings } from '../settings';
import type { App } from './routes';

const LOOPBACK = /^(localhost|127\.[\d.]+|::1)$/;

/** Tells an operator who lets others in what is still missing for that. */
export function warnOfOutsiders(app: App, { host, messageGateway }: Settings): void {
  const told = new Set<string>();
  const tellOnce = (what: 'gateway' | 'proxy', text: string): void => {
    if (!told.has(what)) console.warn(text);
    told.add(what);
  };
  const missGateway = (): void => {
    if (messageGateway) return;
    tellOnce(
      'gateway',
      'VARNELO_MESSAGE_GATEWAY is not set: no code reaches other machines, so nobody can log in there.',
    );
  };

  if (!LOOPBACK.test(host)) missGateway();
  app.addHook('onRequest', async (request) => {
    if (!isForwarded(request)) return;
    missGateway();
    // Of a trusted proxy that names its visitor there are two addresses.
    if ((request.ips?.length ?? 1) > 1) return;
    tellOnce(
      'proxy',
      `The proxy at ${request.socket.remoteAddress} calls for visitors whom the server does not know: its limits take all of them for one. ` +
        'Let it send X-Forwarded-For, and name it in VARNELO_TRUSTED_PROXY.',
    );
  });
}
