/*
 * Declares the HTTP routes of exam sessions and hands each request on to the sessions, the store,
 * the views or the favorites. A route turns the loose texts of a request into numbers and trimmed
 * codes, and leaves the rules to what it calls. Where a route reads a session through `store.own`,
 * the learner's id goes along, so another learner's session is refused as if it didn't exist.
 */
import { Type } from 'typebox';
import {
  type AnswerReceipt,
  type FavoriteState,
  type MarkState,
  MAX_ANSWER_LENGTH,
} from '../../../contract/exam/session';
import { originOf } from '../../http/origin';
import type { Routes } from '../../http/routes';
import { Loose, numberIn } from '../looseValues';
import { flag } from '../wire/questionRow';
import type { Scope } from './sessions';
import { isRunning } from './sessionStore';

const scope = { mode: Loose, paper_id: Loose, section_code: Loose };
const session = { session_id: Loose };
const question = { ...session, question_item_id: Loose };

/**
 * Shared by starting and by looking for an unfinished session, so that both read the same request
 * as the same scope.
 */
const scopeIn = ({ mode, paper_id, section_code }: Record<keyof typeof scope, string>): Scope => ({
  mode,
  paperId: numberIn(paper_id),
  sectionCode: section_code.trim(),
});

/**
 * Route name to the section whose answers it reveals; the loop further down makes one route of
 * each entry.
 */
const revealed = { subjectVocabAnswer: 'vocab', subjectGrammarAnswer: 'grammar', subjectClozeAnswer: 'cloze' } as const;

export const sessionRoutes: Routes = (api, { settings, exams: { sessions, store, views, favorites } }) => {
  api.post(
    '/practice/sessionStart',
    { schema: { body: Type.Object({ ...scope, exam_type_id: Loose, level: Loose, source: Loose }) } },
    async ({ learner, body }) =>
      views.record(sessions.start(learner.id, { ...body, ...scopeIn(body), examTypeId: numberIn(body.exam_type_id) })),
  );

  api.get(
    '/practice/sessionOngoing',
    { schema: { querystring: Type.Object({ ...scope, ...session }) } },
    async ({ learner, query }) => {
      const id = numberIn(query.session_id);
      // An id of 0 stands for none: then the scope alone decides which unfinished session is
      // found.
      const found = id
        ? sessions.resume(learner.id, id, scopeIn(query))
        : sessions.unfinished(learner.id, scopeIn(query));
      // Without a session the empty result goes out as it is, since there is no record to build.
      return found && views.record(found);
    },
  );

  api.get(
    '/practice/sessionQuestions',
    { schema: { querystring: Type.Object({ ...session, section_code: Loose }) } },
    async (request) => {
      const { session_id, section_code } = request.query;
      return views.questions(
        store.own(request.learner.id, numberIn(session_id)),
        section_code.trim(),
        originOf(settings, request),
      );
    },
  );

  // Despite the name `ended` nothing is checked here: a session that still runs is refused by the
  // view with `session_not_finished`.
  api.get('/practice/reviewListeningMaterial', { schema: { querystring: Type.Object(question) } }, async (request) => {
    const ended = store.own(request.learner.id, numberIn(request.query.session_id));
    return views.listeningMaterial(ended, numberIn(request.query.question_item_id), originOf(settings, request));
  });

  api.get(
    '/practice/sessionContentRevision',
    { schema: { querystring: Type.Object(session) } },
    async ({ learner, query }) => views.revision(store.own(learner.id, numberIn(query.session_id)), learner.sessionId),
  );

  // The limit stands in the message and in the schema through the same constant, so the two agree.
  api.post(
    '/practice/answerSubmitV2',
    {
      config: { invalidText: `答案不能超过${MAX_ANSWER_LENGTH}字` },
      schema: {
        body: Type.Object({
          ...question,
          user_answer: Type.String({ maxLength: MAX_ANSWER_LENGTH, default: '' }),
          option_list_id: Loose,
          continues: Type.Optional(Type.String({ maxLength: 64 })),
          cost_ms: Loose,
          waited_ms: Loose,
          business_date: Loose,
          run: Type.String({ maxLength: 64, default: '' }),
          turn: Loose,
        }),
      },
    },
    async ({ learner, body }): Promise<AnswerReceipt> => {
      // `continues` stays undefined when a page doesn't send it, and must not get a default:
      // `Answers.take` chooses by that between comparing texts and comparing times. `login` comes
      // from the request's login and not from its body, as it tells one phone from another. Times
      // that are no number become 0 here, and `Answers.take` clamps them to their range.
      const sent = {
        itemId: numberIn(body.question_item_id),
        answer: body.user_answer,
        costMs: Number(body.cost_ms) || 0,
        optionListId: numberIn(body.option_list_id),
        continues: body.continues,
        login: learner.sessionId,
        waitedMs: Number(body.waited_ms) || 0,
        run: body.run,
        turn: numberIn(body.turn),
      };
      const untaken = sessions.answer(learner.id, numberIn(body.session_id), sent, body.business_date);
      // There are three outcomes. Without `untaken` there is nothing to report. With a text in
      // `unseen`, that text goes out so that the learner can choose, and the answer isn't called
      // outdated. With an empty `unseen` only the flag tells that the answer was not taken.
      return untaken?.unseen ? { is_outdated: 0, unseen_text: untaken.unseen } : { is_outdated: flag(untaken) };
    },
  );

  api.post(
    '/practice/jumpQuestion',
    { schema: { body: Type.Object({ ...question, target_question_no: Loose }) } },
    async ({ learner, body }) => {
      const target = { itemId: numberIn(body.question_item_id), no: numberIn(body.target_question_no) };
      return { current_question_no: sessions.jump(learner.id, numberIn(body.session_id), target) };
    },
  );

  api.post(
    '/practice/markToggle',
    { schema: { body: Type.Object({ ...question, is_marked: Type.Integer({ minimum: 0, maximum: 1 }) }) } },
    async ({ learner, body: { session_id, question_item_id, is_marked } }): Promise<MarkState> => {
      // The body names the state that is wanted and doesn't ask for a flip, so a request sent
      // twice ends the same as one.
      sessions.mark(learner.id, numberIn(session_id), numberIn(question_item_id), is_marked);
      return { is_marked: flag(is_marked) };
    },
  );

  api.post('/practice/submit', { schema: { body: Type.Object(session) } }, async ({ learner, body }) => {
    const sessionId = numberIn(body.session_id);
    // Must be read before `submit`, which ends a running session: afterwards it could no longer be
    // told whether this request ended it.
    const wasEnded = !isRunning(store.own(learner.id, sessionId));
    return views.handedIn(sessions.submit(learner.id, sessionId), wasEnded);
  });

  api.get(
    '/practice/questionExplanation',
    { schema: { querystring: Type.Object(question) } },
    async ({ learner, query }) =>
      views.explanation(store.own(learner.id, numberIn(query.session_id)), numberIn(query.question_item_id)),
  );

  // For example, `/practice/subjectVocabAnswer` reveals answers of the section `vocab`.
  for (const [name, section] of Object.entries(revealed)) {
    api.get(`/practice/${name}`, { schema: { querystring: Type.Object(question) } }, async ({ learner, query }) =>
      views.subjectAnswer(store.own(learner.id, numberIn(query.session_id)), section, numberIn(query.question_item_id)),
    );
  }

  api.post(
    '/practice/favoriteAdd',
    { schema: { body: Type.Object(question) } },
    async ({ learner, body }): Promise<FavoriteState> => ({
      is_favorited: 1,
      favorite_id: favorites.add(learner.id, numberIn(body.session_id), numberIn(body.question_item_id)),
    }),
  );

  api.post(
    '/practice/favoriteRemove',
    {
      schema: {
        body: Type.Object({ id: Loose, ids: Type.Array(Type.String(), { default: [] }), question_item_id: Loose }),
      },
    },
    async ({ learner, body: { id, ids, question_item_id } }): Promise<FavoriteState> => {
      // A page may send one id, a list or both: `id` 12 with `ids` 13 and 14 removes by all three.
      favorites.remove(learner.id, { ids: [id, ...ids].map(numberIn), itemId: numberIn(question_item_id) });
      return { is_favorited: 0 };
    },
  );
};
