import { Agent } from 'node:http';
import { loadavg } from 'node:os';
import { setTimeout as sleep } from 'node:timers/promises';
import type { UploadedFile } from '../../../contract/upload';
import type { Walk } from '../../../e2e/kit/browser';
import { Install, type Learner } from '../../../e2e/kit/install';
import { hashPassword } from '../../../server/accounts/passwords';
import { answerTime, percentile, row } from '../figures';
import { worstPicture, worstRecording, worstTables, worstWriting } from './worstFiles';

const MOST_MS = 100;

/** The largest that may be uploaded, and the largest that is taken for a word. */
const RECORDING_MEGABYTES = [20, 4];

const LOGINS = 60;
const PASSWORD = 'right one';

/** Whoever types asks without waiting for the answer before. */
const LOOK_UP_EVERY_MS = 20;
const SHORTEST_MEASURE_MS = 3000;

type Attack = () => Promise<unknown>;

/** One learner sends the worst that the server takes, while another looks words up. */
export async function benchHostile(walk: Walk): Promise<void> {
  const install = await Install.start(walk);
  const [attacker, other] = [install.learner(), install.learner()];
  const { db, dictionary } = install.house;
  db.prepare('UPDATE user SET password = ? WHERE id = ?').run(await hashPassword(PASSWORD), attacker.id);
  const entry_id = dictionary.allExactly('jp', '山')[0]!.id;

  const files = {
    recordings: RECORDING_MEGABYTES.map(worstRecording),
    tables: worstTables(),
    picture: worstPicture(),
    writing: worstWriting(),
  };
  const attacks: Record<string, Attack> = {
    'two recordings': () =>
      Promise.all(
        files.recordings.map(async (recording) => {
          const { id: attachment_id, url: audio_path } = await upload(attacker, recording);
          const draft = { entry_id, attachment_id, audio_path };
          await Promise.all([1, 2, 3].map(() => ask(attacker, '/pronunciation/create', draft)));
        }),
      ),
    'four tables': () =>
      Promise.all(files.tables.map((table) => upload(attacker, table, '/workbook/importCsvPreview'))),
    'a picture': () => upload(attacker, files.picture),
    'a drawing': async () => {
      const { id: attachment_id } = await upload(attacker, files.writing);
      await ask(attacker, '/workbook/handwritingKanaSubmit', { entry_id, attachment_id, session_id: 0 });
    },
    [`${LOGINS} logins`]: () => {
      const login = { account: attacker.mobile, password: PASSWORD };
      return Promise.all(Array.from({ length: LOGINS }, () => ask(attacker, '/user/login', login)));
    },
  };

  console.log(`The machine's load is ${loadavg()[0]!.toFixed(1)}. Look-ups of another learner during`);
  await measure(other, 'nothing', () => Promise.resolve());
  for (const [name, attack] of Object.entries(attacks)) await measure(other, name, attack);
  const slow = await measure(other, 'all of this at once', () =>
    Promise.all(Object.values(attacks).map((attack) => attack())),
  );
  if (slow >= MOST_MS) {
    console.log(`More than ${MOST_MS} ms: one learner holds up the others.`);
    process.exitCode = 1;
  }
}

/** Answers the 95th percentile. */
async function measure({ install, token }: Learner, name: string, attack: Attack): Promise<number> {
  const agent = new Agent({ keepAlive: true });
  const look = `${install.address}/api/dict/entries/suggest?page=1&page_size=10&keyword=${encodeURIComponent('たべ')}`;
  const answers: Promise<number>[] = [];
  let isOver = false;
  const startedAt = performance.now();
  const over = Promise.all([attack(), sleep(SHORTEST_MEASURE_MS)]).finally(() => (isOver = true));
  while (!isOver) {
    answers.push(answerTime(look, agent, { headers: { token } }));
    await sleep(LOOK_UP_EVERY_MS);
  }
  await over;
  const times = await Promise.all(answers);
  agent.destroy();
  row(`${name}: 95th percentile`, percentile(times, 0.95), 'ms');
  row(`${name}: longest`, percentile(times, 1), 'ms');
  row(`${name}: lasted`, (performance.now() - startedAt) / 1000, 's');
  return percentile(times, 0.95);
}

/** Whether it is granted doesn't matter here. */
async function ask({ install, token }: Learner, path: string, body: object | FormData): Promise<unknown> {
  const isForm = body instanceof FormData;
  const response = await fetch(`${install.address}/api${path}`, {
    method: 'POST',
    headers: { token, ...(!isForm && { 'content-type': 'application/json' }) },
    body: isForm ? body : JSON.stringify(body),
  });
  return ((await response.json()) as { data: unknown }).data ?? {};
}

async function upload(learner: Learner, file: Buffer, path = '/common/upload'): Promise<UploadedFile> {
  const form = new FormData();
  form.append('file', new Blob([new Uint8Array(file)]), 'file');
  return (await ask(learner, path, form)) as UploadedFile;
}
