import { Type } from 'typebox';
import { DELETION_WORD } from '../../contract/account';
import type { Routes } from '../http/routes';
import { CONSULTATION, DELETION_REQUEST } from './feedback';

const Content = Type.String({ pattern: '\\S', maxLength: 2000 });
/** Any but the two that have their own way in, with its checks. */
const FeedbackType = Type.String({ maxLength: 50, pattern: `^(?!(${CONSULTATION}|${DELETION_REQUEST})$)` });
const invalidText = '请填写内容，最多2000字';

export const feedbackRoutes: Routes = (api, { feedback }) => {
  api.post(
    '/feedback/submit',
    {
      config: { publishes: true, invalidText },
      schema: { body: Type.Object({ type: FeedbackType, content: Content }) },
    },
    async ({ learner, body }) => void feedback.add(learner.id, body.type, body.content),
  );

  api.post(
    '/feedback/question',
    {
      config: { publishes: true, invalidText },
      schema: {
        body: Type.Object({
          content: Content,
          paper_id: Type.Integer({ minimum: 0, default: 0 }),
          question_no: Type.String({ maxLength: 50, default: '' }),
        }),
      },
    },
    async ({ learner, body: { content, ...question } }) => void feedback.add(learner.id, 'question', content, question),
  );

  api.post(
    '/feedback/consultation',
    {
      config: { publishes: true, invalidText: '请完整填写咨询信息' },
      schema: {
        body: Type.Object({
          name: Type.String({ pattern: '\\S', maxLength: 30 }),
          contact: Type.String({ pattern: '\\S', minLength: 4, maxLength: 80 }),
          japanese_level: Type.String({ pattern: '\\S', maxLength: 20 }),
          plan_time: Type.String({ pattern: '\\S', maxLength: 20 }),
        }),
      },
    },
    async ({ learner, body }) => void feedback.add(learner.id, CONSULTATION, '留学咨询', body),
  );

  api.post(
    '/feedback/requestAccountDeletion',
    {
      config: { invalidText: `请输入“${DELETION_WORD}”确认` },
      schema: { body: Type.Object({ confirmation: Type.Literal(DELETION_WORD) }) },
    },
    async ({ learner }) => feedback.requestDeletion(learner.id),
  );
};
