import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import { setTimeout as wait } from 'node:timers/promises';
import type { Walk } from '../../e2e/kit/browser';

/** There and back, as over a mobile network. */
const ROUND_TRIP_MS = 150;
const BYTES_A_MS = 1_600_000 / 8 / 1000;

/** The way to a server over a slow network, which all connections share. Unlike the browser's own brake it also holds for a service worker. */
export async function slowWayTo(walk: Walk, address: string): Promise<string> {
  let freeAt = 0;
  const open = new Set<Socket>();
  const carry = async (from: Socket, to: Socket, isShared: boolean): Promise<void> => {
    for await (const piece of from as AsyncIterable<Buffer>) {
      if (isShared) {
        freeAt = Math.max(freeAt, performance.now()) + piece.length / BYTES_A_MS;
        await wait(freeAt - performance.now());
      }
      setTimeout(() => to.write(piece), ROUND_TRIP_MS / 2);
    }
    setTimeout(() => to.end(), ROUND_TRIP_MS / 2);
  };
  const relay = createServer((phone) => {
    const server = connect(Number(new URL(address).port), '127.0.0.1');
    for (const socket of [phone, server]) open.add(socket.on('close', () => open.delete(socket)));
    carry(phone, server, false).catch(() => server.destroy());
    carry(server, phone, true).catch(() => phone.destroy());
  }).listen(0, '127.0.0.1');
  await once(relay, 'listening');
  walk.afterwards(async () => {
    relay.close();
    for (const socket of open) socket.destroy();
  });
  return `http://127.0.0.1:${(relay.address() as AddressInfo).port}`;
}
