import type { InjectOptions } from 'fastify';
import { PlatformFailure } from '../../platform/failure';
import { apiPathOf, offline } from '../../platform/fake/fakePlatform';
import type { HttpRequest, HttpResponse, Task, UploadRequest } from '../../platform/platform';
import type { Clock } from '../../server/clock';
import type { App } from '../../server/http/routes';
import { parsed } from '../utils/records/fields';

/** "request-lost" and 503 never reach the server; after "answer-lost" it has done the work. A delay holds the answer back. */
export type Fault = 'request-lost' | 'answer-lost' | 503 | { delayMs: number };

type Answer = HttpResponse & { data: string };

/** A path below /api, or a pattern for method and path: "POST /shop/cartUpdate". */
type Paths = string | RegExp;

const fits = (paths: Paths, method: string, path: string): boolean =>
  typeof paths === 'string' ? paths === path : paths.test(`${method} ${path}`);

/** The frame to which the server sends the messages that a phone in memory asks for. */
export const PHONE_FRAME = '0'.repeat(32);

const BOUNDARY = 'varnelo-test-boundary';

/** Carries the requests of a phone in memory to a server in memory, and loses, delays or holds them when told to. */
export class TestNetwork {
  /** While true, every request is lost. */
  offline = false;
  /** Asked for every request: for walks that place their faults by chance. */
  faultOf: (path: string) => Fault | undefined = () => undefined;
  /** What the server failed at or does not know. Either is a fault of ours, and fails the test. */
  readonly mishaps: string[] = [];
  /** Requests that the server is working on. */
  readonly working = new Set<Promise<unknown>>();
  #faults: { paths: Paths; fault: Fault; times: number }[] = [];
  #holds: { paths: Paths; what: 'request' | 'answer'; released: Promise<void> }[] = [];
  #life = 0;

  constructor(
    private readonly server: App,
    private readonly clock: Clock,
    private readonly bytesOf: (path: string) => Uint8Array,
  ) {}

  /** The next requests to these paths meet the fault. */
  fail(paths: Paths, fault: Fault = 'request-lost', times = 1): void {
    this.#faults.push({ paths, fault, times });
  }

  /**
   * Keeps the next request to these paths, or its answer, on the way until the function that it answers is called. One that meets a fault as
   * well is known to be lost only then.
   */
  hold(paths: Paths, what: 'request' | 'answer' = 'answer'): () => void {
    let release = (): void => {};
    this.#holds.push({ paths, what, released: new Promise((resolve) => (release = resolve)) });
    return release;
  }

  /** No more faults of any kind. */
  mend(): void {
    this.offline = false;
    this.faultOf = () => undefined;
    this.#faults = [];
  }

  /** The app has ended: nothing that it asked for is answered any more. */
  hangUp(): void {
    this.#life += 1;
  }

  request({ url, method = 'GET', headers = {}, body, timeoutMs }: HttpRequest): Task<HttpResponse> {
    const task = this.#carry(url, { method, headers, payload: body }, timeoutMs);
    return {
      ...task,
      result: task.result.then((answer) => ({ ...answer, data: parsed(answer.data) ?? answer.data })),
    };
  }

  upload({ url, filePath, name, formData = {}, headers, timeoutMs }: UploadRequest) {
    const head = (field: string): string => `--${BOUNDARY}\r\nContent-Disposition: form-data; name="${field}"`;
    const payload = Buffer.concat([
      ...Object.entries(formData).map(([field, value]) => Buffer.from(`${head(field)}\r\n\r\n${value}\r\n`)),
      Buffer.from(`${head(name)}; filename="${filePath.replace(/^.*[/:]/, '')}"\r\n\r\n`),
      this.bytesOf(filePath),
      Buffer.from(`\r\n--${BOUNDARY}--\r\n`),
    ]);
    const form = { ...headers, 'content-type': `multipart/form-data; boundary=${BOUNDARY}` };
    return this.#carry(url, { method: 'POST', headers: form, payload }, timeoutMs);
  }

  #carry(url: string, content: InjectOptions, timeoutMs = 60_000): Task<Answer> {
    const life = this.#life;
    let abort = (): void => {};
    const result = new Promise<Answer>((resolve, reject) => {
      const end =
        <Outcome>(settle: (outcome: Outcome) => void) =>
        (outcome: Outcome) => {
          clearTimeout(timer);
          if (life === this.#life) settle(outcome);
        };
      const timer = setTimeout(() => end(reject)(new PlatformFailure('request:fail timeout')), timeoutMs);
      abort = () => end(reject)(new PlatformFailure('request:fail abort'));
      this.#exchange(url, content).then(end(resolve), end(reject));
    });
    return { result, abort, onProgress: () => {} };
  }

  async #exchange(url: string, content: InjectOptions): Promise<Answer> {
    const path = apiPathOf(url);
    const { method = 'GET' } = content;
    const fault = this.#faultFor(method, path);
    const hold = this.#holds.find(({ paths }) => fits(paths, method, path));
    this.#holds = this.#holds.filter((other) => other !== hold);
    if (hold?.what === 'request') await hold.released;
    if (fault === 'request-lost') throw offline();
    if (fault === 503) return { statusCode: 503, data: 'Service Unavailable' };

    const { host, pathname, search } = new URL(url, 'http://127.0.0.1');
    const work = this.server.inject({
      ...content,
      url: pathname + search,
      headers: { host, cookie: `varnelo_phone=${PHONE_FRAME}`, ...content.headers },
    });
    this.working.add(work);
    const { statusCode, body } = await work.finally(() => this.working.delete(work));
    const sentAt = this.clock.now();
    if (statusCode === 404 || statusCode === 500) this.mishaps.push(`${statusCode} ${content.method} ${path}`);

    await hold?.released;
    if (fault === 'answer-lost') throw offline();
    if (fault) await new Promise((resolve) => setTimeout(resolve, fault.delayMs));
    return { statusCode, data: body, sentAt };
  }

  #faultFor(method: string, path: string): Fault | undefined {
    if (this.offline) return 'request-lost';
    const planned = this.#faults.find(({ paths, times }) => times > 0 && fits(paths, method, path));
    if (!planned) return this.faultOf(path);
    planned.times -= 1;
    return planned.fault;
  }
}
