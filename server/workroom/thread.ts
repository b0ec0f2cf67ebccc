import { constants, setPriority } from 'node:os';
import { parentPort } from 'node:worker_threads';
import { Refusal } from '../http/refusal';
import { jobs } from './jobs';
import type { Order, Outcome } from './workroom';

/** A thread of the workroom: does one job after the other. */
const port = parentPort!;

// Where cores are few, the thread that answers goes first. Elsewhere than on Linux this would slow down the whole server.
if (process.platform === 'linux') setPriority(constants.priority.PRIORITY_BELOW_NORMAL);

async function outcomeOf({ job, input }: Order): Promise<Outcome> {
  try {
    return { result: await (jobs[job] as (...input: unknown[]) => unknown)(...input) };
  } catch (error) {
    return error instanceof Refusal ? { refusal: error.msg } : { error };
  }
}

// What a broken file has left behind must not end the work on the next one.
process.on('unhandledRejection', () => {});

port.on('message', async (order: Order) => port.postMessage(await outcomeOf(order)));
port.postMessage('ready');
