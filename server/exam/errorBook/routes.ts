/*
 * Registers the endpoints of a learner's wrong questions: listing them and their attempts,
 * collecting, reinforcing and redoing them. Each handler turns the loose texts of the request into
 * numbers or filter values and passes them on with the learner's id, reads going to errorList and
 * changes to errorBook. Only the redo takes a longer path: errorBook picks the items, sessions
 * starts a session with them, and views gives that session its shape for the page.
 */
import { Type } from 'typebox';
import { pageQuery, sliceOf } from '../../http/paging';
import { Refusal } from '../../http/refusal';
import type { Routes } from '../../http/routes';
import { chosenIn, familyIn, Loose, numberIn } from '../looseValues';

/**
 * Spread before the query in both lists, so a page_size that the request names itself wins.
 */
const PAGE_SIZE = 50;
const LATEST_TO_REDO = 20;

const filters = {
  tab: Loose,
  year: Loose,
  set: Loose,
  type: Loose,
  paper_id: Loose,
  section_code: Loose,
  exam_type: Loose,
};
const Answer = Type.Object({ answer_id: Loose });

export const errorBookRoutes: Routes = (api, { exams: { errorBook, errorList, sessions, views } }) => {
  api.get(
    '/wrong/book/questionList',
    { schema: { querystring: Type.Object({ ...filters, ...pageQuery }) } },
    async ({ learner, query }) =>
      errorList.list(
        learner.id,
        {
          tab: chosenIn(query.tab),
          year: numberIn(query.year),
          paperId: numberIn(query.paper_id),
          family: familyIn(query.exam_type),
          sectionCode: query.section_code,
          set: query.set,
          type: query.type,
        },
        // The kaoyan error book asks for no page, and shows what it gets as the whole.
        query.page ? sliceOf({ page_size: PAGE_SIZE, ...query }) : undefined,
      ),
  );

  api.get(
    '/wrong/book/questionAttempts',
    { schema: { querystring: Type.Object({ wrong_id: Loose, ...pageQuery }) } },
    async ({ learner, query }) =>
      errorList.attempts(learner.id, numberIn(query.wrong_id), sliceOf({ page_size: PAGE_SIZE, ...query })),
  );

  api.post('/wrong/book/collect', { schema: { body: Answer } }, async ({ learner, body }) => {
    errorBook.collect(learner.id, numberIn(body.answer_id));
    return { is_collected: 1 };
  });

  api.post('/wrong/book/addToStrong', { schema: { body: Type.Object({ id: Loose }) } }, async ({ learner, body }) =>
    errorBook.reinforce(learner.id, numberIn(body.id)),
  );

  api.post(
    '/practice/redoWrongCreate',
    { schema: { body: Type.Object({ session_id: Loose }) } },
    async ({ learner, body }) => {
      const sessionId = numberIn(body.session_id);
      const items = errorBook.itemsToRedo(learner.id, sessionId);
      // A missing session_id is an empty text, which numberIn reads as 0: then the bound is the 20
      // of LATEST_TO_REDO. Any other number names one session, whose items are passed on without a
      // bound.
      const session = sessions.startRedo(learner.id, items, sessionId ? Infinity : LATEST_TO_REDO);
      // Nothing has gone wrong: the code says so, and the page shows the message.
      if (!session) throw new Refusal('暂无可重做的错题', {}, 1);
      return views.record(session);
    },
  );

  api.post('/wrong/book/uncollect', { schema: { body: Answer } }, async ({ learner, body }) => {
    errorBook.uncollect(learner.id, numberIn(body.answer_id));
    return { is_collected: 0 };
  });
};
