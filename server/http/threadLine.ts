import { Shares } from '../workroom/shares';
import { networkOf } from './network';
import { Refusal } from './refusal';
import type { App } from './routes';

/** Of the time, and so much at once: to open the app holds the thread for a hundredth of that, on a busy machine for a tenth. */
const MOST = { share: 0.1, ms: 5000 } as const;

/** Whoever has asked for something may be about to ask for more. */
const STAY_MS = 1000;

/** Behind one address there may be a school. */
const GUESTS_OF_AN_ADDRESS = 5;

/** More than the phones of a school ask for at the same moment. */
const MOST_WAITING_OF_ONE = 1000;

/** Node takes in one new connection at a time, and looks for the next when it has ended its work. So long they come in before that goes on. */
const NEWCOMERS_MS = 20;

/** So many requests, or for so long, follow each other at once. One at a time, they would wait long while many ask for files. */
const ROUND = { requests: 20, ms: 5 } as const;

/** An account, or the network of guests. */
type Whose = number | string;

interface Waiting {
  begin: () => void;
  refuse: (refusal: Refusal) => void;
}

/** What the processor has done for this server, in milliseconds. Node 20 does not tell the work of one thread from that of the others. */
const processorTime = (): number => {
  const { user, system } = process.cpuUsage();
  return (user + system) / 1000;
};

/** With this status the app keeps what it wanted to send, and asks again later. */
const tooMuch = (): Refusal => new Refusal('操作太频繁，请稍后再试', null, 0, 503);

/**
 * One thread answers everybody. Requests come onto it one at a time, those first whose sender has lately held it least: whoever sends much that is
 * costly waits for the others, and nobody for them. What counts is time, whatever it is that takes it.
 */
export class ThreadLine {
  readonly #line = new Map<Whose, Waiting[]>();
  /** Tells who is next. */
  readonly #lately;
  /** Tells who has gone too far. */
  readonly #onTheWhole;
  #isHeld = false;
  /** How many have connected since the last look. */
  newcomers = 0;
  /** Since then they have come in before the next request. */
  #newcomersSince: number | undefined;
  /** The last who had not held it too long. */
  #welcome: { whose: Whose; at: number } | undefined;

  constructor(
    private readonly now: () => number,
    private readonly worked = processorTime,
  ) {
    this.#lately = new Shares<Whose>(now, 1000);
    this.#onTheWhole = new Shares<Whose>(now, MOST.ms / MOST.share);
  }

  /** Until the request may hold the thread. It does so up to its answer, or until it waits for something else. */
  async wait(whose: Whose): Promise<void> {
    const own = this.#line.get(whose) ?? [];
    if (own.length >= MOST_WAITING_OF_ONE) throw tooMuch();
    await new Promise<void>((begin, refuse) => {
      own.push({ begin, refuse });
      this.#line.set(whose, own);
      this.#callNext();
    });
  }

  /** Several quick ones, or one that takes longer. Then Node looks for whatever else has come, such as files that are asked for. */
  #callNext(): void {
    if (this.#isHeld || this.#line.size === 0) return;
    this.#isHeld = true;
    let startedAt: number | undefined;
    let moreConnect = false;
    let end: (() => void) | undefined;
    const begin = (): void => {
      if (startedAt === undefined) {
        startedAt = this.now();
        moreConnect = this.#haveMoreConnected(startedAt);
      }
      if (moreConnect || this.#line.size === 0 || this.now() - startedAt >= ROUND.ms) return;
      end = this.#begin();
    };
    for (let count = 0; count < ROUND.requests; count += 1) {
      // Node lets nothing but the request run between these two.
      setImmediate(begin);
      setImmediate(() => {
        end?.();
        end = undefined;
      });
    }
    setImmediate(() => {
      this.#isHeld = false;
      this.#callNext();
    });
  }

  /** Since the last look. After a while it no longer counts, or whoever connects again and again would hold up all requests. */
  #haveMoreConnected(now: number): boolean {
    const since = this.#newcomersSince ?? now;
    const haveConnected = this.newcomers > 0 && now - since < NEWCOMERS_MS;
    this.newcomers = 0;
    this.#newcomersSince = haveConnected ? since : undefined;
    return haveConnected;
  }

  /** Gives what ends it. */
  #begin(): () => void {
    const whose = [...this.#line.keys()].reduce((one, other) =>
      this.#lately.heldBy(other) < this.#lately.heldBy(one) ? other : one,
    );
    const own = this.#line.get(whose)!;
    const { begin, refuse } = own.shift()!;
    if (own.length === 0) this.#line.delete(whose);

    const startedAt = this.now();
    const workedBefore = this.worked();
    if (this.#isTooMuch(whose, startedAt)) refuse(tooMuch());
    else begin();
    return () => {
      const share = typeof whose === 'string' ? 1 / GUESTS_OF_AN_ADDRESS : 1;
      const held = this.now() - startedAt;
      this.#lately.add(whose, held * share);
      // Where the disk is slow or the machine has other work, the thread is held long by requests that ask little of it.
      this.#onTheWhole.add(whose, Math.min(held, this.worked() - workedBefore) * share);
    };
  }

  /** Only where somebody else is there: a thread that nobody needs may be held by anybody. */
  #isTooMuch(whose: Whose, now: number): boolean {
    if (this.#onTheWhole.heldBy(whose) <= MOST.ms) {
      this.#welcome = { whose, at: now };
      return false;
    }
    return this.#welcome !== undefined && this.#welcome.whose !== whose && now - this.#welcome.at < STAY_MS;
  }
}

/** Lets each request wait for its turn once it has come whole, and before anything is read of it. */
export function waitInLine(api: App, now: () => number): void {
  const line = new ThreadLine(now);
  api.server.on('connection', (socket) => {
    line.newcomers += 1;
    // Whoever has broken off before that has no address left, to which nobody could answer or count anything.
    if (!socket.remoteAddress) socket.destroy();
  });
  const parse = api.getDefaultJsonParser('error', 'error');
  api.removeContentTypeParser('text/plain');
  api.addContentTypeParser('application/json', { parseAs: 'string' }, (request, text: string, done) => {
    line.wait(request.learner.id || networkOf(request)).then(() => parse(request, text, done), done);
  });
  api.addHook('preValidation', async (request) => {
    if (request.body !== undefined) return;
    await line.wait(request.learner.id || networkOf(request));
    // Whoever has gone needs no answer. What they have sent still counts.
    if (request.method === 'GET' && request.raw.socket.destroyed) throw tooMuch();
  });
}
