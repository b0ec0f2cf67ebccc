import { once } from 'node:events';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { Refusal } from '../http/refusal';
import type { jobs } from './jobs';
import { BUSY, Turns } from './turns';

type Jobs = typeof jobs;
type Result<Job extends keyof Jobs> = Awaited<ReturnType<Jobs[Job]>>;

export interface Order {
  job: keyof Jobs;
  input: unknown[];
}

export type Outcome = { result: unknown } | { refusal: string } | { error: unknown };

/** Two, so that the file of one learner doesn't hold up that of another. */
const THREADS = 2;
/** A school may publish its recordings at the same moment. */
const LONGEST_LINE = 200;

/** What phones send takes some hundredths of a second, but a busy machine lets the threads here wait. */
const TIME_LIMIT_MS = 10_000;
const MEMORY_LIMIT_MB = 512;

const turns = new Turns(THREADS, LONGEST_LINE);
const idle = new Set<Worker>();

/**
 * Reads what a learner has sent, beside the thread that answers everybody. What takes more time or memory than anything that a phone makes is given
 * up, which says nothing of the file: the machine may have been busy.
 */
export async function inWorkroom<Job extends keyof Jobs>(
  learner: number,
  job: Job,
  ...input: Parameters<Jobs[Job]>
): Promise<Result<Job>> {
  const order = { job, input };
  const outcome = await turns.take(learner, async () => {
    const thread = [...idle][0] ?? (await newThread());
    idle.delete(thread);
    return carryOut(thread, order);
  });
  if (!outcome) throw new Refusal(BUSY);
  if ('refusal' in outcome) throw new Refusal(outcome.refusal);
  if ('error' in outcome) throw outcome.error;
  return outcome.result as Result<Job>;
}

async function newThread(): Promise<Worker> {
  // The built one lies beside the built server.
  const file = import.meta.filename.endsWith('.ts') ? 'sourceThread.js' : 'thread.js';
  const thread = new Worker(join(import.meta.dirname, file), {
    execArgv: [],
    resourceLimits: { maxOldGenerationSizeMb: MEMORY_LIMIT_MB },
  });
  await once(thread, 'message');
  // Out of memory, or broken by a file: its exit follows, which must not be the server's.
  thread.on('error', () => {});
  thread.on('exit', () => idle.delete(thread));
  // One that waits for work keeps no process from ending.
  thread.unref();
  return thread;
}

/** A thread that doesn't come to an end is ended. */
function carryOut(thread: Worker, order: Order): Promise<Outcome | undefined> {
  return new Promise((done) => {
    const timer = setTimeout(() => void thread.terminate(), TIME_LIMIT_MS);
    const end = (outcome?: Outcome): void => {
      clearTimeout(timer);
      done(outcome);
    };
    const endWithout = (): void => end();
    thread.once('exit', endWithout);
    thread.once('message', (outcome: Outcome) => {
      thread.off('exit', endWithout);
      idle.add(thread);
      end(outcome);
    });
    thread.postMessage(order);
  });
}
