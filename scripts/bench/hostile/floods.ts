import { request } from 'node:http';
import { connect } from 'node:net';
import { text } from 'node:stream/consumers';

/** Each asks for one small picture after the other, and connects anew for each. */
const CONNECTIONS = 150;
const PICTURES = 5;

const PAGES = 30;

/** Half a megabyte, for whose answers nobody waits. */
const REQUESTS_IN_A_ROW = 16_000;

/** 200 kB. */
const NAMES = 33_000;
const ADDRESSES = 5;

const inARow = Buffer.from(
  `${'GET /x HTTP/1.1\r\nhost: x\r\n\r\n'.repeat(REQUESTS_IN_A_ROW)}GET / HTTP/1.1\r\nhost: x\r\nconnection: close\r\n\r\n`,
);
const names = Array.from({ length: NAMES }, (_, at) => at.toString(36)).join('&');

/** What takes the server's time before it asks whose turn it is. */
export const floods: Record<string, (address: string) => Promise<unknown>> = {
  'small pictures over new connections': (address) =>
    times(CONNECTIONS, async () => {
      for (let count = 0; count < PICTURES; count += 1) await getFile(`${address}/static/learn/empty-box.png`);
    }),
  'pages with an endless header': (address) =>
    times(PAGES, () => getFile(address, { 'accept-encoding': '*'.repeat(8000) })),
  'requests in a row on one connection': (address) => {
    const { hostname, port } = new URL(address);
    const socket = connect(Number(port), hostname);
    socket.write(inARow);
    return text(socket).catch(() => {});
  },
  'addresses of many names': (address) => times(ADDRESSES, () => getFile(`${address}/api/dict/hotSearch?${names}`)),
};

const times = (count: number, act: () => Promise<unknown>): Promise<unknown> =>
  Promise.all(Array.from({ length: count }, act));

function getFile(url: string, headers = {}): Promise<unknown> {
  return new Promise((done) => {
    // From another address than the class.
    request(url, { agent: false, headers: { 'x-forwarded-for': '10.6.6.6', ...headers } }, (answer) =>
      answer.resume().on('close', done),
    )
      .on('error', done)
      .end();
  });
}
