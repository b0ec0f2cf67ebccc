import type { TypeBoxTypeProvider } from '@fastify/type-provider-typebox';
import Fastify from 'fastify';
import { parse } from 'node:querystring';
import { accountRoutes } from './accounts/routes';
import { achievementRoutes } from './achievements/routes';
import { analyticsRoutes } from './analytics/routes';
import { articleRoutes } from './articles/routes';
import { bannerRoutes } from './banners/routes';
import { commentRoutes } from './comments/routes';
import { dictionaryRoutes } from './dictionary/routes';
import { duelRoutes } from './duels/routes';
import { examRoutes } from './exam/routes';
import { favoriteRoutes } from './favorites/routes';
import { feedbackRoutes } from './feedback/routes';
import { frameRoutes } from './frames/routes';
import type { House } from './house';
import { answerInEnvelopes } from './http/envelope';
import { buildLazyValidator } from './http/lazyValidators';
import { requireLogin } from './http/login';
import { warnOfOutsiders } from './http/outsiders';
import { limitPublishing } from './http/publishing';
import { Refusal } from './http/refusal';
import type { App, Routes } from './http/routes';
import { waitInLine } from './http/threadLine';
import { serveWeb } from './http/web';
import { identityRoutes } from './identity/routes';
import { leaderboardRoutes } from './leaderboard/routes';
import { exerciseRoutes } from './learning/exercise/routes';
import { taskRoutes } from './learning/tasks/routes';
import { legalRoutes } from './legal/routes';
import { listenRoutes } from './listen/routes';
import { listenSharePage } from './listen/sharePage';
import { messageRoutes } from './messages/routes';
import { noteRoutes } from './notes/routes';
import { phoneRoutes } from './phone/routes';
import { pointsRoutes } from './points/routes';
import { pronunciationRoutes } from './pronunciation/routes';
import { qaRoutes } from './qa/routes';
import { questRoutes } from './quests/routes';
import { reportRoutes } from './reports/routes';
import { reviewRoutes } from './review/routes';
import { shopRoutes } from './shop/routes';
import { siteRoutes } from './site/routes';
import { speechRoutes } from './speech/routes';
import { speedRoutes } from './speed/routes';
import { statisticsRoutes } from './statistics/routes';
import { studyRoutes } from './study/routes';
import { supportRoutes } from './support/routes';
import { teamRoutes } from './teams/routes';
import { trainingRoutes } from './training/routes';
import { serveUploads, uploadRoutes } from './uploads/routes';
import { ownBookRoutes } from './workbook/own/routes';
import { workbookRoutes } from './workbook/routes';
import { wrongBookRoutes } from './wrongBook/routes';

const speakingRoutes: Routes = (api, { speech }) => speechRoutes(api, speech);

const domains: Routes[] = [
  accountRoutes,
  achievementRoutes,
  analyticsRoutes,
  articleRoutes,
  bannerRoutes,
  commentRoutes,
  dictionaryRoutes,
  duelRoutes,
  examRoutes,
  exerciseRoutes,
  favoriteRoutes,
  feedbackRoutes,
  frameRoutes,
  leaderboardRoutes,
  legalRoutes,
  listenRoutes,
  messageRoutes,
  noteRoutes,
  ownBookRoutes,
  pointsRoutes,
  pronunciationRoutes,
  qaRoutes,
  questRoutes,
  reportRoutes,
  reviewRoutes,
  shopRoutes,
  siteRoutes,
  speakingRoutes,
  speedRoutes,
  statisticsRoutes,
  studyRoutes,
  supportRoutes,
  taskRoutes,
  teamRoutes,
  trainingRoutes,
  uploadRoutes,
  workbookRoutes,
  wrongBookRoutes,
];

/** Half a request may come and then nothing more: without a limit its connection stays for good. */
const REQUEST_LIMIT_MS = 300_000;

/** The longest answer to an exam question, and a round of 500 flashcards, take half of it. Files have limits of their own. */
const BODY_LIMIT_BYTES = 65_536;

/** A search travels in the address. Ten thousand pasted characters find nothing, but shall be told so. */
const ADDRESS_LIMIT_BYTES = 262_144;

/** No page asks with a tenth of that. Names cost time before any rule applies to them. */
const MOST_QUERY_NAMES = 100;

/** Then a browser connects anew. Who sends thousands in a row without waiting for an answer would hold up everybody. */
const REQUESTS_OF_A_CONNECTION = 100;

/** Puts the house together without opening a port, so that tests can ask it through `app.inject()`. `now` measures in milliseconds what a request costs. */
export async function buildApp(house: House, now = () => performance.now()): Promise<App> {
  const app: App = Fastify({
    requestTimeout: REQUEST_LIMIT_MS,
    bodyLimit: BODY_LIMIT_BYTES,
    trustProxy: house.settings.trustedProxy ?? false,
    http: { maxHeaderSize: ADDRESS_LIMIT_BYTES },
    maxRequestsPerSocket: REQUESTS_OF_A_CONNECTION,
    routerOptions: { querystringParser: (text) => parse(text, '&', '=', { maxKeys: MOST_QUERY_NAMES }) },
    logger: process.env['VITEST'] ? false : { level: 'warn' },
    // Query values arrive as text; numbers are read where a schema asks for them, and a value more is simply not seen.
    // The schemas themselves are ours: to check them, too, would hold up the first requests after a start.
    ajv: {
      customOptions: { coerceTypes: 'array', removeAdditional: 'all', allErrors: false, validateSchema: false },
    },
    schemaController: { compilersFactory: { buildValidator: buildLazyValidator } },
  }).withTypeProvider<TypeBoxTypeProvider>();

  // Its last answer has said so.
  app.server.on('dropRequest', (_request, socket) => socket.destroy());

  warnOfOutsiders(app, house.settings);

  // Whoever reads a form may stop before its end. The connection then carries no other request until the rest has come, too.
  app.addHook('onResponse', async ({ raw }) => void raw.unpipe().resume());

  phoneRoutes(app, house);
  identityRoutes(app, house);
  serveUploads(app, house);
  listenSharePage(app, house);
  serveWeb(app);

  await app.register(
    async (scope) => {
      const api = scope as unknown as App;
      answerInEnvelopes(api);
      requireLogin(api, house.sessions);
      waitInLine(api, now);
      limitPublishing(api, house.clock);
      api.addHook('onRequest', async () => house.asides.make(() => house.sampleLearners.keepUp()));
      // The phone learns from it which day it is here.
      api.addHook('onRequest', async (_, reply) => {
        reply.header('date', new Date(house.clock.now()).toUTCString());
      });
      for (const routes of domains) routes(api, house);
      // A route, not the not-found handler: the app's files answer everything that no route has claimed.
      api.all('/*', { config: { guests: true } }, async () => {
        throw new Refusal('not_found', null, 0, 404);
      });
    },
    { prefix: '/api' },
  );
  return app;
}
