import { request } from 'node:http';
import { loadavg } from 'node:os';
import { text } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import type { ApiEnvelope } from '../../../contract/envelope';
import type { UploadedFile } from '../../../contract/upload';
import type { Walk } from '../../../e2e/kit/browser';
import { Install, type Learner } from '../../../e2e/kit/install';
import { hashPassword } from '../../../server/accounts/passwords';
import { percentile, row } from '../figures';
import { Connection } from '../mixed/connection';
import { worstPicture, worstRecording, worstTables, worstWriting } from './worstFiles';

const MOST_MS = 100;

/** The largest that may be uploaded, and the largest that is taken for a word. */
const RECORDING_MEGABYTES = [20, 4];

const LOGINS = 60;
const PASSWORD = 'right one';

/** From one round to the next. */
const ROUND_MS = 1000;

const LOOK_UP = '/dict/entries/suggest';
const PICTURE = '/static/learn/empty-box.png';

/** Whoever types asks without waiting for the answer before. */
const LOOK_UP_EVERY_MS = 20;
/** Each attack is made again and again for so long: one hiccup of the machine must not decide. */
const MEASURE_MS = 6000;

type Attack = (attacker: Learner) => Promise<unknown>;

interface Payload {
  type: string;
  body: Buffer;
}

/** One learner sends the worst that the server takes, while another looks words up. */
export async function benchHostile(walk: Walk): Promise<void> {
  const install = await Install.start(walk);
  const other = install.learner();
  const entry_id = install.house.dictionary.allExactly('jp', '山')[0]!.id;

  const recordings = RECORDING_MEGABYTES.map((megabytes) => form(worstRecording(megabytes)));
  const tables = worstTables().map(form);
  const [picture, writing] = [form(worstPicture()), form(worstWriting())];
  const upload = (attacker: Learner, file: Payload) => send<UploadedFile>(attacker, '/common/upload', file);
  const attacks: Record<string, Attack> = {
    'two recordings': (attacker) =>
      Promise.all(
        recordings.map(async (recording) => {
          const { id: attachment_id, url: audio_path } = await upload(attacker, recording);
          const draft = json({ entry_id, attachment_id, audio_path });
          await Promise.all([1, 2, 3].map(() => send(attacker, '/pronunciation/create', draft)));
        }),
      ),
    'four tables': (attacker) =>
      Promise.all(tables.map((table) => send(attacker, '/workbook/importCsvPreview', table))),
    'a picture': (attacker) => upload(attacker, picture),
    'a drawing': async (attacker) => {
      const { id: attachment_id } = await upload(attacker, writing);
      await send(attacker, '/workbook/handwritingKanaSubmit', json({ entry_id, attachment_id, session_id: 0 }));
    },
    [`${LOGINS} logins`]: (attacker) => {
      const login = json({ account: attacker.mobile, password: PASSWORD });
      return Promise.all(Array.from({ length: LOGINS }, () => send(attacker, '/user/login', login)));
    },
  };

  console.log(`The machine's load is ${loadavg()[0]!.toFixed(1)}. Look-ups of another learner during`);
  await measure(other, 'nothing', () => Promise.resolve());
  for (const [name, attack] of Object.entries(attacks)) await measure(other, name, attack);
  const slow = await measure(other, 'all of this at once', (attacker) =>
    Promise.all(Object.values(attacks).map((attack) => attack(attacker))),
  );
  if (slow >= MOST_MS) {
    console.log(`More than ${MOST_MS} ms: one learner holds up the others.`);
    process.exitCode = 1;
  }
}

/** Answers the 95th percentile of the look-ups. */
async function measure({ install, token }: Learner, name: string, attack: Attack): Promise<number> {
  const times = { lookUps: [] as number[], pictures: [] as number[] };
  const connection = new Connection(install.address, token, (endpoint, ms) =>
    times[endpoint === LOOK_UP ? 'lookUps' : 'pictures'].push(ms),
  );
  const answers: Promise<unknown>[] = [];
  let isOver = false;
  // A new one for each attack: what one learner may store, and how often log in, has an end.
  const attacker = install.learner();
  install.house.db.prepare('UPDATE user SET password = ? WHERE id = ?').run(await hashPassword(PASSWORD), attacker.id);
  const startedAt = performance.now();
  const attackOn = async (): Promise<void> => {
    do await Promise.all([attack(attacker), sleep(ROUND_MS)]);
    while (performance.now() - startedAt < MEASURE_MS);
  };
  const over = attackOn().finally(() => (isOver = true));
  while (!isOver) {
    answers.push(connection.send('GET', LOOK_UP, { page: 1, page_size: 10, keyword: 'たべ' }));
    answers.push(connection.play(install.address + PICTURE));
    await sleep(LOOK_UP_EVERY_MS);
  }
  await over;
  // One that never comes has its time, too.
  await Promise.allSettled(answers);
  connection.close();
  const slow = percentile(times.lookUps, 0.95);
  row(`${name}: 95th percentile`, slow, 'ms');
  row(`${name}: longest`, percentile(times.lookUps, 1), 'ms');
  row(`${name}: pictures, 95th percentile`, percentile(times.pictures, 0.95), 'ms');
  row(`${name}: lasted`, (performance.now() - startedAt) / 1000, 's');
  return slow;
}

/** Whether it is granted doesn't matter here. */
function send<Data>(learner: Learner, path: string, { type, body }: Payload): Promise<Partial<Data>> {
  const { install, token } = learner;
  return new Promise((done, fail) => {
    const headers = { token, 'content-type': type, 'content-length': body.length };
    request(`${install.address}/api${path}`, { method: 'POST', headers }, (answer) => {
      text(answer).then((json) => done((JSON.parse(json) as ApiEnvelope<Data>).data ?? {}), fail);
    })
      .on('error', fail)
      .end(body);
  });
}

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
