/*
 * Binds the web addresses of the classic exercise to the exercise stores. The schemas check each
 * request before its handler runs; the handler then splits tokens from the scope, passes on the
 * learner's id and shapes the reply. An exercise may be prepared and previewed under a preparation
 * token first, is then created, and from there on is addressed by its session id.
 */
import type { FastifyRequest } from 'fastify';
import { Type } from 'typebox';
import {
  type CardReceipt,
  type GroupPreview,
  MAX_EXERCISE_WORDS,
  optionLetters,
  type PreparedGroupRecord,
} from '../../../contract/vocabulary/exercise';
import { originOf } from '../../http/origin';
import type { Routes } from '../../http/routes';
import { Id } from '../../http/ids';
import { ClientToken, entryIds, Whole } from '../schemas';
import type { Asker } from './exercises';

/**
 * Bounds prepare and preview alone; create has its own limit from the contract.
 */
const MAX_GROUP_WORDS = 11;

/**
 * The fields of an exercise scope, shared by the three requests that carry one. Prepared questions
 * are looked up by the text of all six fields, so a request has to repeat them exactly, the order
 * of entry_ids included, to find what an earlier one prepared.
 */
const scopeFields = (maxWords: number) => ({
  workbook_id: Id,
  entry_ids: entryIds(maxWords),
  source: Type.Enum(['classic', 'classic_interleave'] as const, { default: 'classic' }),
  chapter_id: Whole,
  task_id: Whole,
  restart_generation: Whole,
});

const Group = Type.Object({ ...scopeFields(MAX_GROUP_WORDS), preparation_token: ClientToken });
const Session = Type.Object({ session_id: Id });

/**
 * Each handler takes the learner's id from the request's learner, not from the body or query, so a
 * session id alone doesn't say whose session is meant.
 */
export const exerciseRoutes: Routes = (api, { exercises, exerciseSessions, settings }) => {
  // The app takes no other than whole addresses for the sounds of an exercise.
  const askerOf = (request: FastifyRequest): Asker => ({
    userId: request.learner.id,
    origin: originOf(settings, request),
  });

  api.post(
    '/workbook/classicPracticePrepare',
    { schema: { body: Group } },
    async ({ learner, body }): Promise<PreparedGroupRecord> => {
      // The token is taken out because it isn't part of the scope; what remains is handed on as
      // the scope.
      const { preparation_token: token, ...scope } = body;
      exercises.prepare(learner.id, token, scope);
      return { prepared: 1, preparation_token: token };
    },
  );

  // Having no bundle to show is an ordinary answer here, with preview_available 0, and not a
  // refusal.
  api.post('/workbook/classicPracticePreview', { schema: { body: Group } }, async (request): Promise<GroupPreview> => {
    const { preparation_token: token, ...scope } = request.body;
    const bundle = exercises.preview(askerOf(request), token, scope);
    return bundle ? { preview_available: 1, bundle } : { preview_available: 0 };
  });

  api.post(
    '/workbook/classicPracticeCreate',
    {
      schema: {
        body: Type.Object({
          ...scopeFields(MAX_EXERCISE_WORDS),
          client_token: ClientToken,
          preparation_token: Type.Optional(ClientToken),
        }),
      },
    },
    async (request) => {
      // The client token is required, as it marks the request itself. The preparation token may be
      // missing and is then passed on as undefined.
      const { client_token: clientToken, preparation_token: preparationToken, ...scope } = request.body;
      return exercises.create(askerOf(request), clientToken, scope, preparationToken);
    },
  );

  api.get('/workbook/classicPracticeState', { schema: { querystring: Session } }, async (request) =>
    exercises.state(askerOf(request), request.query.session_id),
  );

  api.get(
    '/workbook/classicPracticeContentRevision',
    { schema: { querystring: Session } },
    async ({ learner, query }) => ({ content_revision: exercises.contentRevision(learner.id, query.session_id) }),
  );

  api.post(
    '/workbook/classicPracticeCardViewed',
    { schema: { body: Type.Object({ session_id: Id, entry_id: Id }) } },
    async ({ learner, body }): Promise<CardReceipt> => {
      exercises.confirmCard(learner.id, body.session_id, body.entry_id);
      return { enabled: 1 };
    },
  );

  // question_id is the turn's number in the queue, counted from 1, as the question records give it
  // out. The answer must be one of the option letters, or the schema turns it down.
  api.post(
    '/workbook/classicPracticeAnswer',
    {
      schema: {
        body: Type.Object({
          session_id: Id,
          question_id: Id,
          question_content_revision: Type.String({ maxLength: 64 }),
          user_answer: Type.Enum(optionLetters),
          cost_ms: Whole,
        }),
      },
    },
    async (request) => exercises.answer(askerOf(request), request.body),
  );

  // Makeup questions are made with the answer that they make up for, so of those of an exercise none is left to make.
  api.post('/workbook/classicPracticeRemediationPrepare', { schema: { body: Session } }, async ({ learner, body }) => {
    // The session is looked up under the learner's id, and the result is dropped because there is
    // nothing to hand out.
    exerciseSessions.get(learner.id, body.session_id);
  });

  api.post('/workbook/classicPracticeExit', { schema: { body: Session } }, async ({ learner, body }) => ({
    status: exercises.exit(learner.id, body.session_id),
  }));
};
