import { setTimeout as sleep } from 'node:timers/promises';
import type { ExamSessionRecord, SessionQuestions } from '../../../contract/exam/session';
import { optionLetters } from '../../../contract/vocabulary/exercise';
import type { Install, Learner } from '../../../e2e/kit/install';
import { Connection } from '../mixed/connection';

const PHONES = 40;
const PAPER_ID = 51;

const LOOK_UP = '/dict/entries/suggest';
const ANSWER = '/practice/answerSubmitV2';
const PICTURE = '/static/learn/empty-box.png';

/** So often somebody asks. Each phone of the class has its turn within a second or two. Every fifth time it is the one who never waits for an answer. */
const PACE = { everyMs: 20, quick: 5 };

interface Phone {
  connection: Connection;
  /** What it answers again and again; nothing where nobody is logged in. */
  question?: { session_id: number; question_item_id: number };
}

/** What a class has seen of a server. */
interface Seen {
  lookUps: number[];
  answers: number[];
  pictures: number[];
  /** How often the server has told somebody to wait, or nothing. */
  refused: number;
}

/** Forty phones behind one address, and among them somebody with a quick hand. On half of them nobody is logged in, and half connect anew for each request. */
export class SchoolClass {
  readonly #phones: Phone[] = [];
  #quick!: Phone;
  #seen: Seen = { lookUps: [], answers: [], pictures: [], refused: 0 };

  constructor(private readonly install: Install) {}

  async begin(): Promise<void> {
    this.#quick = await this.#phone(this.install.learner());
    for (let at = 0; at < PHONES; at += 1) {
      const keepAlive = at % 4 < 2;
      this.#phones.push(
        at % 2 ? { connection: this.#connect('', keepAlive) } : await this.#phone(this.install.learner(), keepAlive),
      );
    }
  }

  /** Looks up words and answers questions until this has ended. */
  async studyDuring(other: Promise<unknown>, { everyMs, quick } = PACE): Promise<Seen> {
    this.#seen = { lookUps: [], answers: [], pictures: [], refused: 0 };
    const asked: Promise<void>[] = [];
    let isOver = false;
    const over = other.finally(() => (isOver = true));
    for (let at = 0; !isOver; at += 1) {
      const { connection, question } = at % quick ? this.#phones[at % PHONES]! : this.#quick;
      asked.push(this.#note(connection.send('GET', LOOK_UP, { page: 1, page_size: 10, keyword: 'たべ' })));
      const answer = { ...question, user_answer: optionLetters[at % 4], cost_ms: 9000 };
      if (question) asked.push(this.#note(connection.send('POST', ANSWER, answer)));
      asked.push(this.#note(connection.play(this.install.address + PICTURE)));
      await sleep(everyMs);
    }
    await over;
    // One that never comes has its time, too.
    await Promise.all(asked);
    return this.#seen;
  }

  async #phone(learner: Learner, keepAlive?: boolean): Promise<Phone> {
    const { session_id } = await learner.post<ExamSessionRecord>('/practice/sessionStart', {
      mode: 'full',
      paper_id: PAPER_ID,
    });
    const { list } = await learner.get<SessionQuestions>('/practice/sessionQuestions', { session_id });
    const { question_item_id } = list.find(({ options }) => options.length > 0)!;
    return { connection: this.#connect(learner.token, keepAlive), question: { session_id, question_item_id } };
  }

  #connect(token: string, keepAlive?: boolean): Connection {
    const note = (endpoint: string, ms: number): void => {
      const { lookUps, answers, pictures } = this.#seen;
      const kind = endpoint === LOOK_UP ? lookUps : endpoint.startsWith('/practice') ? answers : pictures;
      kind.push(ms);
    };
    return new Connection(this.install.address, token, note, keepAlive);
  }

  #note = async (asked: Promise<unknown>): Promise<void> => {
    const answer = await asked.catch(() => ({ code: 0 }));
    if ((answer as { code: number } | undefined)?.code === 0) this.#seen.refused += 1;
  };
}
