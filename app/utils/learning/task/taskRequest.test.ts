// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { newStudy, sentTo, type Study } from '../../../testing/study';
import { workbookApi } from '../../../api/workbookApi';
import { performDailyLearningTaskRequest, type TaskRequestPage } from './taskRequest';

const CREATE = '/workbook/learningTaskCreate';

/** Asks as a page of speed study does that has just been opened. */
async function askForSpeedTask({ app, learner, bookId }: Study) {
  // No task, request, preparation or stored reference is set, so whatever carries over between two
  // calls has to come from the app's storage.
  const page: TaskRequestPage = {
    storageAccountId: String(learner.id),
    workbookId: bookId,
    dailyLearningMode: 'speed',
    restartGeneration: 0,
    dailyTask: null,
    dailyGateVisible: false,
    dailyTaskDisposed: false,
    dailyTaskRequest: null,
    dailyPreparation: null,
    dailyPreparationActive: false,
    dailyPreparationPaused: false,
    dailyPreparationSequence: 0,
    dailyPreparationReference: null,
    dailyPreparationRunner: null,
  };
  // Both outcomes become plain values, and the handlers are in place before the clock is moved on.
  const outcome = performDailyLearningTaskRequest(page, { api: workbookApi, storage: app.storage }).then(
    () => page.dailyTask?.entry_ids,
    (failure: unknown) => failure,
  );
  await app.pass({ seconds: 1 });
  return outcome;
}

/**
 * An empty list means that no reference is left from which a later page could take up the old
 * request.
 */
const storedRequests = ({ app }: Study) => app.storage.keys().filter((key) => key.startsWith('learning_speed_request'));

it('asks twice for a speed task, and under the same token when the page is opened again', async () => {
  const study = await newStudy();
  const { app, entryIds } = study;
  await app.open('/pages/index/index');
  // Three answers are lost: both tries of the first page and the first try of the second. The
  // fourth request gets through.
  app.network.fail(CREATE, 'answer-lost', 3);
  expect(await askForSpeedTask(study)).toMatchObject({ errMsg: 'request:fail' });
  expect(await askForSpeedTask(study)).toEqual(entryIds.slice(0, 10));
  const tokens = sentTo(app, CREATE).map(({ client_token }) => client_token);
  // Four requests under one token show that the second page took the token from storage, and the
  // empty list that it was cleared after the success.
  expect([tokens.length, new Set(tokens).size, storedRequests(study)]).toEqual([4, 1, []]);
});

it.each([
  [{ workbook_id: 999 }, '学习任务已变化，请返回重新进入'],
  [{ status: 'cancelled' }, '本次学习任务已结束，请返回重新进入'],
])('takes no speed task with %j, and does not ask for it again', async (changes, message) => {
  const study = await newStudy();
  const { app, learner } = study;
  await app.open('/pages/index/index');
  app.phone.answer(CREATE, async ({ json }) => {
    // The real answer is fetched and a single field is overwritten, so that field alone causes the
    // refusal.
    const answer = await learner.post<object>(CREATE, json);
    return { statusCode: 200, data: { ...answer, data: { ...answer.data, ...changes } } };
  });
  // The stored request must be gone after a refusal too; otherwise the next page would ask under
  // the same token again.
  expect([await askForSpeedTask(study), storedRequests(study)]).toEqual([new Error(message), []]);
});
