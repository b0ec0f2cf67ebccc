import { createHash } from 'node:crypto';
import { seconds, type Clock } from '../clock';
import { inTransaction, type Db } from '../database/database';
import { Refusal } from './refusal';

interface Request {
  /** What is done, such as `support_message`: tokens of different kinds never meet. */
  kind: string;
  /** The text by which the phone knows this request again when it repeats it. */
  clientToken: string;
  body: unknown;
  /** Refusal for a known token with another body. */
  conflict: string;
}

/** Makes a repeated request count once: a phone repeats what it got no answer to, and cannot know whether it arrived. */
export class Receipts {
  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
  ) {}

  /** Runs `change` and keeps its answer in one transaction; the same request again gets that answer and changes nothing. */
  once<Answer>(userId: number, request: Request, change: () => Answer): Answer {
    const { kind, clientToken } = request;
    const hash = createHash('sha256').update(canonical(request.body)).digest();
    return inTransaction(this.db, () => {
      const receipt = this.db
        .prepare<unknown[], { body_hash: Buffer; answer: string }>(
          'SELECT body_hash, answer FROM receipt WHERE user_id = ? AND kind = ? AND client_token = ?',
        )
        .get(userId, kind, clientToken);
      if (receipt) {
        if (!receipt.body_hash.equals(hash)) throw new Refusal(request.conflict);
        return JSON.parse(receipt.answer) as Answer;
      }
      const answer = change();
      this.db
        .prepare(
          'INSERT INTO receipt (user_id, kind, client_token, body_hash, answer, createtime) VALUES (?, ?, ?, ?, ?, ?)',
        )
        .run(userId, kind, clientToken, hash, JSON.stringify(answer), seconds(this.clock));
      return answer;
    });
  }
}

/** JSON with sorted names, so that the order in which a body was put together doesn't matter. */
const canonical = (body: unknown): string =>
  JSON.stringify(body, (_name, value: unknown) =>
    value && typeof value === 'object' && !Array.isArray(value)
      ? Object.fromEntries(Object.entries(value).sort())
      : value,
  );
