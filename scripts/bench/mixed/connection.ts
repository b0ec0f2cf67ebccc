import { Agent, request } from 'node:http';
import type { ApiEnvelope } from '../../../contract/envelope';
import { queryOf, type Send } from '../../learners/simulatedLearner';

/** As many as a browser opens to one origin. */
const SOCKETS = 6;

/** An answer that takes longer has failed. */
const PATIENCE_MS = 15_000;

/** The way of one phone to the server, on which every answer is timed. Not `fetch`: its own work would be most of the figure. */
export class Connection {
  readonly #agent;

  /** `keepAlive` is off where each request connects anew. */
  constructor(
    private readonly address: string,
    private readonly token: string,
    private readonly onAnswer: (endpoint: string, ms: number) => void,
    keepAlive = true,
  ) {
    this.#agent = new Agent({ keepAlive, maxSockets: SOCKETS });
  }

  readonly send: Send = async (method, path, fields) => {
    const [query, body] = method === 'GET' ? [`?${queryOf(fields)}`] : ['', JSON.stringify(fields)];
    const answer = await this.#ask(path.replace(/\d+$/, ':id'), `${this.address}/api${path}${query}`, body);
    return JSON.parse(answer.toString()) as ApiEnvelope;
  };

  async play(clipUrl: string): Promise<void> {
    await this.#ask('the clip of a word', clipUrl);
  }

  close(): void {
    this.#agent.destroy();
  }

  #ask(endpoint: string, url: string, body?: string): Promise<Buffer> {
    const startedAt = performance.now();
    const headers = { token: this.token, ...(body && { 'content-type': 'application/json' }) };
    const options = { agent: this.#agent, method: body ? 'POST' : 'GET', headers, timeout: PATIENCE_MS };
    return new Promise<Buffer>((resolve, reject) => {
      const asked = request(url, options, (answer) => {
        if (answer.statusCode !== 200) reject(new Error(`${endpoint} answered ${answer.statusCode}`));
        const chunks: Buffer[] = [];
        answer.on('data', (chunk: Buffer) => chunks.push(chunk));
        answer.on('error', reject).on('end', () => resolve(Buffer.concat(chunks)));
      });
      asked.on('timeout', () => asked.destroy(new Error(`${endpoint} was not answered`)));
      asked.on('error', reject).end(body);
    }).finally(() => this.onAnswer(endpoint, performance.now() - startedAt));
  }
}
