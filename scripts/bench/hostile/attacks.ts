import { Agent, request } from 'node:http';
import { buffer } from 'node:stream/consumers';
import type { ApiEnvelope } from '../../../contract/envelope';
import type { UploadedFile } from '../../../contract/upload';
import type { House } from '../../../server/house';
import { catalogueBook } from '../../../server/learning/testing';
import { worstPicture, worstRecording, worstTables, worstWriting } from './worstFiles';

/** Whoever is not logged in has no token. */
export interface Attacker {
  address: string;
  token?: string;
  mobile: string;
}

interface Attack {
  /** Needs no login. */
  isOpen?: boolean;
  /** One round of it. */
  make: (attacker: Attacker) => Promise<unknown>;
}

interface Payload {
  type: string;
  body: Buffer;
}

export const PASSWORD = 'right one';

/** The largest that may be uploaded, and the largest that is taken for a word. */
const RECORDING_MEGABYTES = [20, 4];

const LOGINS = 60;

/** So many at once of what is small to send. */
const AT_ONCE = 30;

/** The worst of everything that the server takes. */
export function attacksOn(house: House): Record<string, Attack> {
  const entry_id = house.dictionary.allExactly('jp', '山')[0]!.id;
  const recordings = RECORDING_MEGABYTES.map((megabytes) => form(worstRecording(megabytes)));
  const tables = worstTables().map(form);
  const [picture, writing] = [form(worstPicture()), form(worstWriting())];
  const upload = (attacker: Attacker, file: Payload) => send<UploadedFile>(attacker, '/common/upload', file);
  const rareText = String.fromCharCode(...Array.from({ length: 40 }, (_, at) => 0x9f00 + 2 * at));
  const [rare, moans] = [rareText, 'さ'.repeat(40)].map((q) => json({ q }));
  const brackets = [60_000, 500_000].map((count) => ({ type: 'application/json', body: Buffer.alloc(count, '[') }));
  const books = ['n1', 'n2', 'n3', 'gaokao', 'kaoyan'].map((key) => catalogueBook(house, key));

  return {
    'two recordings': {
      make: (attacker) =>
        Promise.all(
          recordings.map(async (recording) => {
            const { id: attachment_id, url: audio_path } = await upload(attacker, recording);
            const draft = json({ entry_id, attachment_id, audio_path });
            await Promise.all([1, 2, 3].map(() => send(attacker, '/pronunciation/create', draft)));
          }),
        ),
    },
    'four tables': {
      make: (attacker) => Promise.all(tables.map((table) => send(attacker, '/workbook/importCsvPreview', table))),
    },
    'a picture': { make: (attacker) => upload(attacker, picture) },
    'a drawing': {
      make: async (attacker) => {
        const { id: attachment_id } = await upload(attacker, writing);
        await send(attacker, '/workbook/handwritingKanaSubmit', json({ entry_id, attachment_id, session_id: 0 }));
      },
    },
    [`${LOGINS} logins`]: {
      isOpen: true,
      make: (attacker) => {
        const login = json({ account: attacker.mobile, password: PASSWORD });
        return times(LOGINS, () => send(attacker, '/user/login', login));
      },
    },
    'texts that are no words': {
      isOpen: true,
      make: (attacker) => times(AT_ONCE, (at) => send(attacker, '/search/aiSuggest', at % 2 ? rare! : moans!)),
    },
    brackets: {
      isOpen: true,
      make: (attacker) => times(AT_ONCE, (at) => send(attacker, '/search/aiSuggest', brackets[at % 2]!)),
    },
    'texts to speak': {
      isOpen: true,
      make: (attacker) => times(AT_ONCE, () => send(attacker, `/speech/word?text=${Math.random()}`)),
    },
    'searches for a long text': {
      make: (attacker) =>
        times(AT_ONCE, () =>
          send(attacker, `/note_community/feed?keyword=${encodeURIComponent('长'.repeat(1000) + Math.random())}`),
        ),
    },
    'duels with the trainer': {
      make: (attacker) =>
        times(AT_ONCE, () => send(attacker, '/pk/matchCreate', json({ mode: 'ai', match_mode: 'ranked' }))),
    },
    'copies of whole wordbooks': {
      make: (attacker) =>
        times(AT_ONCE, (at) => {
          const copy = { title: `${at}`, source_workbook_ids: [books[at % books.length]!] };
          return send(attacker, '/workbook/create', json(copy));
        }),
    },
  };
}

const times = (count: number, act: (at: number) => Promise<unknown>): Promise<unknown> =>
  Promise.all(Array.from({ length: count }, (_, at) => act(at)));

/** All attackers together: how many connections at once a machine bears is for a proxy to limit. */
const SOCKETS = 300;

const agent = new Agent({ keepAlive: true, maxSockets: SOCKETS });

/** Whether it is granted doesn't matter here, nor whether the server hangs up in the middle of what is too long. */
function send<Data>(attacker: Attacker, path: string, payload?: Payload): Promise<Partial<Data>> {
  const { address, token } = attacker;
  return new Promise((done) => {
    const headers = {
      // From another address than the class.
      'x-forwarded-for': '10.6.6.6',
      ...(token && { token }),
      ...(payload && { 'content-type': payload.type, 'content-length': payload.body.length }),
    };
    request(`${address}/api${path}`, { agent, method: payload ? 'POST' : 'GET', headers }, (answer) => {
      void buffer(answer).then(
        (bytes) => done(answer.headers['content-type']?.includes('json') ? dataOf<Data>(bytes) : {}),
        () => done({}),
      );
    })
      .on('error', () => done({}))
      .end(payload?.body);
  });
}

const dataOf = <Data>(bytes: Buffer): Partial<Data> => (JSON.parse(bytes.toString()) as ApiEnvelope<Data>).data ?? {};

const json = (body: object): Payload => ({ type: 'application/json', body: Buffer.from(JSON.stringify(body)) });

/** Made beforehand: to put a form together would hold up the look-ups that are measured here. */
const form = (file: Buffer): Payload => ({
  type: 'multipart/form-data; boundary=b',
  body: Buffer.concat([
    Buffer.from('--b\r\nContent-Disposition: form-data; name="file"; filename="file"\r\n\r\n'),
    file,
    Buffer.from('\r\n--b--\r\n'),
  ]),
});
