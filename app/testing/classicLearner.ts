import { expect } from 'vitest';
import type { Exercise } from '../pages/learn/exercise/exercise';
import { tapAny, walk, type Walker } from './faultWalk';
import { isOn, shownEntryId, type Study } from './study';

/** Reads cards and answers exercises until the result or the gate shows, and remembers every answer that the app has taken. */
export class ClassicLearner implements Walker {
  /** The entries whose cards were read, in their order. */
  readonly cards: number[] = [];
  /** Whether the next answer is to be wrong. */
  errs: () => boolean = () => false;
  /** Ends the walk early. */
  stops: () => boolean = () => false;
  /** By session and question. One that is `loose` may be lost: the app had said that it was not saved, or was closed before it was. */
  readonly #given = new Map<string, { letter: string; loose: boolean }>();

  readonly moves: Walker['moves'] = {
    'pages/learn/classic': async () =>
      this.stops() || this.study.app.state()['dailyGateVisible'] ? 'done' : this.#readCard(),
    'pages/learn/exercise': async () => (this.stops() ? 'done' : this.#practise()),
    'pages/learn/finish': async () => {
      const { app } = this.study;
      const goesOn = (await tapAny(app, '重新同步今日进度')) || app.state()['taskStateLoading'];
      return goesOn ? undefined : 'done';
    },
  };

  constructor(private readonly study: Study) {}

  /** From the page that is open to the end of the round, or `until` then. */
  async studies(until: () => boolean = () => false): Promise<void> {
    this.stops = until;
    await walk(this.study.app, this);
  }

  /** For a walk in which the app is closed at any moment. */
  async reopen(): Promise<void> {
    const stored = this.storedAnswers();
    for (const [question, answer] of this.#given) answer.loose ||= !stored.has(question);
    await this.study.app.restart(this.study.classic);
  }

  storedAnswers(): Map<string, { letter: string; isRight: boolean }> {
    const rows = this.study.server.house.db
      .prepare<[], { question: string; letter: string; correct: string }>(
        `SELECT client_token || '#' || no AS question, user_answer AS letter, question ->> '$.question.correct' AS correct
         FROM exercise_question JOIN exercise_session ON id = session_id WHERE user_answer IS NOT NULL`,
      )
      .all();
    const stored = new Map(
      rows.map(({ question, letter, correct }) => [question, { letter, isRight: letter === correct }]),
    );
    expect(stored.size, 'a question was answered in two sessions').toBe(rows.length);
    return stored;
  }

  /** The server has the answers that were given, and no others, and has counted each once. */
  expectAnswersStored(): void {
    const stored = this.storedAnswers();
    const due = [...this.#given].filter(([question, { loose }]) => !loose || stored.has(question));
    const letters = (answers: Iterable<[string, { letter: string }]>) =>
      Object.fromEntries([...answers].map(([question, { letter }]) => [question, letter]));
    expect(letters(stored)).toEqual(letters(due));
    const errors = this.study.server.house.db.prepare('SELECT total(wrong_count) FROM wrong_word').pluck().get();
    expect(errors).toBe([...stored.values()].filter(({ isRight }) => !isRight).length);
  }

  async #readCard(): Promise<void> {
    const { app } = this.study;
    const card = shownEntryId(app);
    if (await tapAny(app, '重新加载')) return;
    if (await tapAny(app, /^(下一词|完成)$/)) this.cards.push(card);
  }

  async #practise(): Promise<void> {
    const { app } = this.study;
    if (await tapAny(app, '关闭词卡并继续练习', '重试提交当前答案', '重新加载练习', '重试生成补题')) return;
    const { exercise } = app.state<{ exercise: Exercise }>();
    if (app.controls(/^选项/).length === 0 || exercise.submitting) return;
    if (exercise.answered) await tapAny(app, /^(下一题|完成练习)$/);
    else await this.#answer(exercise);
  }

  async #answer(exercise: Exercise): Promise<void> {
    const { app, server, learner } = this.study;
    const { questionKey, questionNo } = exercise.currentQuestion;
    const right =
      exercise.bundle?.feedback.get(questionKey) ??
      server.house.exerciseSessions.get(learner.id, exercise.sessionId).queue[questionNo - 1]!.question.correct;
    const letter = this.errs() ? (right === 'A' ? 'B' : 'A') : right;
    const question = `${exercise.context.client_token}#${questionNo}`;
    const wasStored = this.storedAnswers().has(question);

    app.controls(`选项 ${letter}：`)[0]!.click();
    if (isOn(app, 'learn/exercise') && (exercise.answered || exercise.submitting)) {
      expect(wasStored || this.#given.get(question)?.loose === false, `${question} is asked again`).toBe(false);
      this.#given.set(question, { letter, loose: exercise.bundleActivating });
    }
    await app.settle();
  }
}
