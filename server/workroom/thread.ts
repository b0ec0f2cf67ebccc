import { parentPort } from 'node:worker_threads';
import { Refusal } from '../http/refusal';
import { jobs } from './jobs';
import type { Order, Outcome } from './workroom';

/** A thread of the workroom: does one job after the other. */
const port = parentPort!;

async function outcomeOf({ job, input }: Order): Promise<Outcome> {
  try {
    return { result: await (jobs[job] as (...input: unknown[]) => unknown)(...input) };
  } catch (error) {
    return error instanceof Refusal ? { refusal: error.msg } : { error };
  }
}

port.on('message', async (order: Order) => port.postMessage(await outcomeOf(order)));
port.postMessage('ready');
