/*
 * Holds the app's calls against the route table of the server's own endpoints, to find calls to
 * addresses that it does not serve. The first test calls the rows of the API objects on a test
 * phone and looks up the request that each one sent. The second searches the text of the other
 * sources for addresses written straight into them. Both look up a method and a path in the same
 * way.
 */
import { expect, it } from 'vitest';
import { serverWithEndpoints } from '../../server/endpoints/routeTable';
import { newPhone } from '../testing/openPage';

/** Calls that the app knows how to make and no page makes. Our server has no endpoint for them. */
const NEVER_MADE = `
  articleApi.featured dictionaryApi.aiGenerate feedbackApi.my reportApi.my searchHistoryApi.hot userApi.changePassword
  leaderboardApi.global leaderboardApi.teamLeaderboard teamApi.getLeaderboard pkApi.leaderboard pkApi.battleHint
  listenApi.saveRecording listenApi.resolveShare noteApi.tags noteApi.batchDelete noteApi.communityPublish
  qaApi.questionSelectBestAnswer qaApi.answerList shopApi.payShipFee shopApi.createOrder shopApi.createOrderFromCart
  practiceApi.examTypeSubjects practiceApi.homeOverview practiceApi.sessionCreate practiceApi.subjectListeningAnswer
  practiceApi.subjectReadingAnswer practiceApi.answerSubmit practiceApi.answerCard practiceApi.submitPreview
  practiceApi.sessionResult practiceApi.scoreActions practiceApi.analysisList practiceApi.analysisDetail
  practiceApi.essayFeedback workbookApi.saveEntryState workbookApi.challengeSessionCreate
  workbookApi.challengeSelectState workbookApi.walkmanSessionState workbookApi.kanaDetail workbookApi.getTools
  wrongBookApi.batchStar wrongBookApi.toggleStar wrongBookApi.starPreview`
  .trim()
  .split(/\s+/);

/** They only look at what the phone has kept. */
const WITHOUT_REQUEST = /^leaderboardApi\.(peek|subscribe|invalidate)/;

/** For the rows that cannot do without one. */
const ARGUMENTS: Record<string, unknown> = {
  'listenApi.uploadRecording': { filePath: 'take' },
  'shopApi.removeCart': [],
};

type Rows = Record<string, (argument: unknown) => unknown>;

const apiModules = import.meta.glob<Record<string, Rows>>('./*Api.ts', { eager: true });

/**
 * Raw text, to be searched. API objects, tests and test helpers stay out, or their own mention of
 * a row would count as a call.
 */
const otherSources = Object.values(
  import.meta.glob<string>(['../**/*.{ts,vue}', '!./*Api.ts', '!../**/*.test.ts', '!../testing/**'], {
    eager: true,
    query: '?raw',
    import: 'default',
  }),
);

async function routeTable(): Promise<(method: string, path: string) => boolean> {
  const { endpoints } = await serverWithEndpoints();
  // A parameter stands for exactly one step: a route `/dict/entries/id/:id` would match
  // `/dict/entries/id/0`, but nothing with a further slash behind it.
  const routes = endpoints.map(({ method, path }) => new RegExp(`^${method} ${path.replace(/:\w+/g, '[^/]+')}$`));
  return (method, path) => routes.some((route) => route.test(`${method} ${path}`));
}

it('has an endpoint for every row of an API object that a page calls', async () => {
  const isServed = await routeTable();
  const { requests } = newPhone();
  const unserved: string[] = [];
  for (const [object, rows] of Object.values(apiModules).flatMap((module) => Object.entries(module))) {
    for (const [row, call] of Object.entries(rows)) {
      const name = `${object}.${row}`;
      if (WITHOUT_REQUEST.test(name)) continue;
      // Emptied in place, since the phone goes on recording into this same array; otherwise the
      // first entry would be an earlier row's request.
      requests.length = 0;
      // Nothing answers: only what was asked matters.
      await Promise.allSettled([call(ARGUMENTS[name])]);
      // A row that sent nothing is looked up with an empty path, and so is listed as unserved
      // instead of passing unnoticed.
      const [{ method = 'GET', path = '' } = {}] = requests;
      if (!isServed(method, path)) unserved.push(name);
    }
  }
  expect(unserved.filter((name) => !NEVER_MADE.includes(name))).toEqual([]);

  // Modules that are handed their API object call it `api`.
  const isCalled = (name: string): boolean => {
    const [object, row] = name.split('.');
    // For `noteApi.tags` this finds `noteApi.tags` and `api.tags`, also with a line break before
    // the dot.
    const call = new RegExp(`\\b(${object}|api)\\s*\\.${row}\\b`);
    return otherSources.some((source) => call.test(source));
  };
  expect(unserved.filter(isCalled)).toEqual([]);
});

it('has an endpoint for every address that is written outside the API objects', async () => {
  const isServed = await routeTable();
  // The first group is the ending of the helper's name, missing after `${apiBaseUrl}`; the second
  // is the path. A path with a value inserted into it is not found, as `$` cannot be part of it.
  const written = /(?:\bapi(Get|Post|Upload)(?:<[^(]*>)?\(\s*['`]|\$\{apiBaseUrl\})(\/[\w/]+)['`?]/g;
  const calls = otherSources.flatMap((source) => [...source.matchAll(written)]);
  // An upload counts as a POST; where no helper is named, either method will do.
  const methodsOf = (how?: string): string[] => (how ? [how === 'Get' ? 'GET' : 'POST'] : ['GET', 'POST']);
  const unserved = calls.filter(([, how, path]) => !methodsOf(how).some((method) => isServed(method, path!)));
  // A pattern that found nothing would let the next check pass on an empty list.
  expect(calls).not.toEqual([]);
  expect(unserved.map(([call]) => call)).toEqual([]);
});
