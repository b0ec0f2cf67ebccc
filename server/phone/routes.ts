import { PassThrough } from 'node:stream';
import type { App } from '../http/routes';
import type { House } from '../house';
import { callsFromThisMachine, frameCookie } from './frame';

const KEEP_ALIVE_MS = 25_000;
const RECONNECT_MS = 1000;

/** The stream on which a phone frame hears its messages, as server-sent events. */
export function phoneRoutes(app: App, { phone, settings }: House): void {
  const open = new Set<PassThrough>();

  app.get('/phone/messages', async (request, reply) => {
    // Tells a browser not to ask again.
    if (settings.messageGateway) return reply.status(204).send();
    if (!callsFromThisMachine(request)) return reply.status(403).send();

    const frame = frameCookie.of(request) ?? frameCookie.newMark();
    const stream = new PassThrough();
    stream.write(`retry: ${RECONNECT_MS}\n\n`);
    const disconnect = phone.connect(frame, (message) =>
      stream.write(`event: message\ndata: ${JSON.stringify(message)}\n\n`),
    );
    const keepAlive = setInterval(() => stream.write(':\n\n'), KEEP_ALIVE_MS);
    open.add(stream);
    stream.once('close', () => {
      disconnect();
      clearInterval(keepAlive);
      open.delete(stream);
    });

    return (
      reply
        .header('content-type', 'text/event-stream')
        .header('cache-control', 'no-store')
        // Else the browser would keep the connection when the stream has ended, and hold up a server that closes.
        .header('connection', 'close')
        .header('set-cookie', frameCookie.header(frame))
        .send(stream)
    );
  });

  // These streams never end by themselves, and a server waits for its open answers before it closes.
  app.addHook('preClose', async () => {
    for (const stream of open) stream.end();
  });
}
