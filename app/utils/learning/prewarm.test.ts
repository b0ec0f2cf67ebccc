// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import { refuse } from '../../../platform/fake/fakePlatform';
import { classicTask, passWords } from '../../../server/learning/testing';
import { newStudy, sentTo, shownEntryId, type Study } from '../../testing/study';

const WARMUP = '/workbook/learningTaskWarmup';
const POLL = '/workbook/learningTaskPreparationState';
const PREPARE = '/workbook/learningTaskPrepare';
const PREPARE_GROUP = '/workbook/classicPracticePrepare';
const PREVIEW = '/workbook/classicPracticePreview';
const DASHBOARD = '/workbook/current';

/** What the vocabulary home calls, from the modules of the app that runs now. */
async function home({ app, bookId }: Study) {
  const { workbookApi } = await import('../../api/workbookApi');
  const { fetchLearningDashboard } = await import('./warmup/dashboard');
  const { startClassicWarmStart } = await import('./warmup/warmStart');
  return {
    // Both outcomes become plain strings, so a failed read can stand in the same list as a
    // successful one: `read`, or the message of the error.
    readDashboard: (timeout?: number) =>
      fetchLearningDashboard(workbookApi, app.storage, {}, { timeout }).then(
        () => 'read',
        ({ message }: Error) => message,
      ),
    warmStart: () => startClassicWarmStart(workbookApi, app.storage, bookId),
  };
}

/**
 * Gives one entry for each request to `path`, in the order of sending, so a comparison of whole
 * lists also checks how many requests went out.
 */
const fieldSent = ({ app }: Study, path: string, field: string) => sentTo(app, path).map((body) => body[field]);

/**
 * The way back to the foreground is what gives the app a new occasion to read the dashboard.
 */
async function comeBack({ app }: Study): Promise<void> {
  await app.setForeground(false);
  await app.setForeground(true);
}

describe("today's task", () => {
  it.each(['asc', 'random'] as const)(
    'has its first questions ready in %s order before it is asked for',
    async (sort_order) => {
      const study = await newStudy({ sort_order });
      const { app, server } = study;
      await app.launch();
      // The launch alone must leave no task behind: what is warmed up is not yet a task that the
      // learner has begun.
      expect(server.house.db.prepare('SELECT count(*) FROM learning_task').pluck().get()).toBe(0);

      const { warmStart } = await home(study);
      // The second call joins in without a request of its own; the comparison of tokens below
      // would show one too many.
      expect([warmStart(), warmStart()]).toEqual([true, true]);
      await app.open(study.classic);
      await app.pass({ ms: 10 });
      expect(app.text()).toContain('1 / 10');
      // Equal lists mean as many prepare requests as warm-ups, under the same tokens, although two
      // warm starts and the page itself all want the task.
      expect(fieldSent(study, PREPARE, 'client_token')).toEqual(fieldSent(study, WARMUP, 'client_token'));
      // The first group comes with the task, so the page has no group to ask for. The single
      // preview must include the word on the screen, which in random order can't be foretold.
      expect(app.phone.asked(PREPARE_GROUP)).toEqual([]);
      expect(fieldSent(study, PREVIEW, 'entry_ids')).toEqual([expect.arrayContaining([shownEntryId(app)])]);
    },
  );

  it('is not prepared before the server has confirmed the login, nor while the learner studies', async () => {
    const study = await newStudy();
    const { app } = study;
    // Each request to this path is lost until `mend()`, so the launch can't get its login
    // confirmed.
    app.network.fail('/user/index', 'request-lost', Infinity);
    await app.launch();
    await app.open(study.classic);
    app.network.mend();
    await comeBack(study);
    // The network works again here, but the study page is still open, and that alone keeps the
    // dashboard from being read. Once `pressBack` has closed it, the same way back does read it.
    expect(app.phone.asked(DASHBOARD)).toEqual([]);
    await app.pressBack();
    await comeBack(study);
    expect(app.phone.asked(DASHBOARD)).not.toEqual([]);
  });

  it('goes on under the same token after the background, and rests for a while after a failure', async () => {
    const study = await newStudy();
    const { app } = study;
    app.phone.answer(WARMUP, { prepare_id: 5, state: 'queued', retry_after_ms: 3000 });
    app.phone.answer(POLL, { prepare_id: 5, state: 'failed' });
    await app.launch();
    await app.setForeground(false);
    // Longer than the 3000 ms after which the next poll would be due, so a missing poll shows that
    // the background stopped it.
    await app.pass({ seconds: 5 });
    expect(app.phone.asked(POLL)).toEqual([]);

    await app.setForeground(true);
    await app.pass({ seconds: 4 });
    const { warmUpFromDashboard } = await import('./prewarm');
    const { workbookApi } = await import('../../api/workbookApi');
    // Returns the number of warm-ups asked for since the phone was new, not those of this call.
    // From 2 to 3 after the 30 skipped seconds is therefore exactly one more request.
    const warmUpAgain = async () => {
      void warmUpFromDashboard(workbookApi, app.storage, (await study.learner.get(DASHBOARD)).data);
      await app.settle();
      return app.phone.asked(WARMUP).length;
    };
    expect(await warmUpAgain()).toBe(2);
    app.skip({ seconds: 30 });
    expect(await warmUpAgain()).toBe(3);
    // All the warm-ups, before and after the failure, carry one token: the set of them has a
    // single member.
    expect(new Set(fieldSent(study, WARMUP, 'client_token')).size).toBe(1);
  });

  it('is polled for a minute at most', async () => {
    const { app } = await newStudy();
    for (const path of [WARMUP, POLL])
      app.phone.answer(path, { prepare_id: 5, state: 'preparing', retry_after_ms: 3000 });
    await app.launch();
    await app.pass({ seconds: 90 });
    // A poll every 3 seconds makes 20 in 60 seconds. The 90 seconds that pass would have room for
    // 30, so the limit and not the end of the test stops them.
    expect(app.phone.asked(POLL)).toHaveLength(20);
  });

  it.each<[string, (study: Study) => unknown]>([
    ['the warm start is too old', ({ app }) => app.skip({ seconds: 16 })],
    ['the warm start was lost', () => {}],
  ])('is asked for again under the same token when %s', async (name, meanwhile) => {
    const study = await newStudy();
    const { app } = study;
    await app.launch();
    // Has to be set before the warm start, whose own request is the one to lose its answer.
    if (name.endsWith('lost')) app.network.fail(PREPARE, 'answer-lost');
    (await home(study)).warmStart();
    await app.settle();
    await meanwhile(study);
    await app.open(study.classic);
    await app.pass({ seconds: 1 });
    const [token] = fieldSent(study, WARMUP, 'client_token');
    // Two prepare requests, that of the warm start and that of the page, both with the token of
    // the warm-up. The first word on the screen shows that the page got its task from the second.
    expect([fieldSent(study, PREPARE, 'client_token'), shownEntryId(app)]).toEqual([[token, token], study.entryIds[0]]);
  });

  it('is of the words that are due now, not of those that were warmed up', async () => {
    const study = await newStudy();
    const { app, learner, bookId, entryIds } = study;
    await app.launch();
    // Comes after the launch has warmed up a group with the first word in it. Excluding that word
    // makes the group unfit, so the page must ask for another.
    await learner.post('/workbook/todaySelectionSave', { workbook_id: bookId, excluded_entry_ids: [entryIds[0]] });
    await app.open(study.classic);
    await app.pass({ ms: 10 });
    // Indexes 1 to 5: the five words that follow the excluded one.
    expect(fieldSent(study, PREPARE_GROUP, 'entry_ids')).toEqual([entryIds.slice(1, 6)]);
  });
});

describe('a task that the learner has left', () => {
  // Sets up a task with its first `passed` words done, and the entry in storage by which the app
  // knows of it. This must happen before `launch`, which reads that entry.
  async function left(passed: number): Promise<Study> {
    const study = await newStudy();
    const { app, server, learner, bookId, entryIds } = study;
    const task = await classicTask(learner, bookId);
    await passWords(server.house, learner, task, entryIds.slice(0, passed));
    app.storage.set(`learning_task_active_v1_u${learner.id}_classic_${bookId}`, { task_id: task.task_id });
    return study;
  }

  it.each(['before the page opens', 'after it'])(
    'has its next group prepared once, when the answer comes %s',
    async (when) => {
      const study = await left(3);
      const { app, entryIds } = study;
      // `hold` keeps the answer back until `arrive` is called. Called before the launch, it lets
      // the answer through at once; otherwise the page opens while the request is still on its
      // way.
      const arrive = app.network.hold(PREPARE_GROUP);
      if (when.startsWith('before')) arrive();
      await app.launch();
      // There is no warm start for a new task while one is still open.
      expect((await home(study)).warmStart()).toBe(false);
      await app.open(study.classic);
      arrive();
      await app.pass({ ms: 10 });
      // Three words are passed, so the next group is indexes 3 to 7. One entry in the list means
      // that the page took over the request of the launch and sent none itself.
      expect(fieldSent(study, PREPARE_GROUP, 'entry_ids')).toEqual([entryIds.slice(3, 8)]);
      // The last preview names the token of that one preparation, so the page shows what was
      // prepared and nothing made afresh.
      expect(fieldSent(study, PREVIEW, 'preparation_token').at(-1)).toBe(
        fieldSent(study, PREPARE_GROUP, 'preparation_token')[0],
      );
    },
  );

  it.each([
    ['is done', 10, undefined],
    ['is unknown to the server', 3, refuse('learning_task_not_found')],
  ])('is forgotten when it %s, and the day is warmed up instead', async (_, passed, refusal) => {
    const { app } = await left(passed);
    if (refusal) app.phone.answer('/workbook/learningTaskState', refusal);
    await app.launch();
    // The entry in storage must go, or the next launch would ask for the same dead task again.
    expect(app.storage.keys().filter((key) => key.startsWith('learning_task_active'))).toEqual([]);
    expect(app.phone.asked(WARMUP)).toHaveLength(1);
  });
});

describe('the dashboard', () => {
  it('is read once for all who wait, each for as long as they like', async () => {
    const study = await newStudy();
    const { app } = study;
    await app.open('/pages/index/index');
    const { readDashboard } = await home(study);
    // Forgets the requests that opening the home page made, so that the count below is of the
    // three reads alone.
    app.phone.requests.length = 0;
    app.network.fail(DASHBOARD, { delayMs: 8000 });
    // The answer takes 8 seconds: too long for the reader with 5000 ms, in time for the two with
    // the default. The timeout of one must not end the request for the others.
    const outcomes = Promise.all([readDashboard(), readDashboard(5000), readDashboard()]);
    await app.pass({ seconds: 9 });
    expect([await outcomes, app.phone.asked(DASHBOARD).length]).toEqual([
      ['read', 'learning_dashboard_timeout', 'read'],
      1,
    ]);
  });

  it('is no answer for settings that have changed on its way', async () => {
    const study = await newStudy();
    const { app } = study;
    await app.open('/pages/index/index');
    const arrive = app.network.hold(DASHBOARD);
    const outcome = (await home(study)).readDashboard();
    // Lets the request leave before the settings change; otherwise it would go out with the new
    // ones and nothing would differ.
    await app.settle();
    app.storage.set('drillSettings', { shuffle: true });
    arrive();
    expect(await outcome).toBe('learning_dashboard_changed');
  });

  it('of before a restart that this phone knows of warms nothing up', async () => {
    const { app, learner, bookId } = await newStudy();
    // The phone knows of generation 2 while the book on the server was never restarted, so the
    // dashboard is read once and then not used.
    app.storage.set(`workbook_restart_v2_u${learner.id}_${bookId}`, { restart_generation: 2 });
    await app.launch();
    expect([app.phone.asked(DASHBOARD).length, app.phone.asked(WARMUP)]).toEqual([1, []]);
  });
});
