// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { choose, chosenLetter, passGuide, paperAddress, questionsOnServer } from './pages/exam/doing/testing';
import { openApp, type TestApp } from './testing/openApp';

/** Something that a learner changes, and at once changes again. */
interface Change {
  what: string;
  address: string;
  /** Of the request that carries it. */
  path: string;
  /** What else the learner does before. */
  enter?(app: TestApp): Promise<unknown>;
  first(app: TestApp): Promise<unknown>;
  second(app: TestApp): Promise<unknown>;
  shown(app: TestApp): unknown;
  onServer(app: TestApp): Promise<unknown>;
  /** What screen and server have after the second. */
  end: unknown;
}

/** Whether a button that can be pressed in is. */
const isOn = (app: TestApp, name: string): boolean => app.controls(name)[0]!.ariaPressed === 'true';

const changes: Change[] = [
  {
    what: 'the answer to an exam question',
    address: paperAddress('vocab'),
    path: '/practice/answerSubmitV2',
    enter: passGuide,
    first: (app) => choose(app, 'A'),
    second: (app) => choose(app, 'B'),
    shown: chosenLetter,
    onServer: async (app) => (await questionsOnServer(app))[0]!.user_answer,
    end: 'B',
  },
  {
    what: 'the mark of an exam question',
    address: paperAddress('vocab'),
    path: '/practice/markToggle',
    enter: passGuide,
    first: (app) => app.tap('标记'),
    second: (app) => app.tap('标记'),
    shown: (app) => isOn(app, '标记'),
    onServer: async (app) => Boolean((await questionsOnServer(app))[0]!.is_marked),
    end: false,
  },
];

/** What may happen to the first request. The second one is quick. */
const delays: [string, (app: TestApp, path: string) => (() => void) | void][] = [
  ['takes long to arrive', ({ network }, path) => network.hold(path, 'request')],
  ['is answered late', ({ network }, path) => network.hold(path, 'answer')],
  ['is lost', ({ network }, path) => network.fail(path, 'request-lost')],
  ['arrives, and its answer is lost', ({ network }, path) => network.fail(path, 'answer-lost')],
];

describe.each(changes)('$what', ({ address, path, enter, first, second, shown, onServer, end }) => {
  it.each(delays)('ends as the second tap says when the first request %s', async (_, delay) => {
    const app = await openApp(address);
    await enter?.(app);
    await app.pass({ seconds: 1 });
    const release = delay(app, path);
    await first(app);
    await app.pass({ seconds: 1 });
    await second(app);
    await app.pass({ seconds: 3 });
    release?.();
    await app.pass({ seconds: 2 });
    expect({ shown: shown(app), onServer: await onServer(app) }).toEqual({ shown: end, onServer: end });
  });
});
