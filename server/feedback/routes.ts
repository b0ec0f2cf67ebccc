import { Type } from 'typebox';
import type { Routes } from '../app';

const Content = Type.String({ pattern: '\\S', maxLength: 2000 });
const invalidText = '请填写内容，最多2000字';

export const feedbackRoutes: Routes = (api, { feedback }) => {
  api.post(
    '/feedback/submit',
    {
      config: { invalidText },
      schema: { body: Type.Object({ type: Type.String({ maxLength: 50 }), content: Content }) },
    },
    async ({ learner, body }) => feedback.add(learner.id, body.type, body.content),
  );

  api.post(
    '/feedback/question',
    {
      config: { invalidText },
      schema: {
        body: Type.Object({
          content: Content,
          paper_id: Type.Integer({ minimum: 0, default: 0 }),
          question_no: Type.String({ maxLength: 50, default: '' }),
        }),
      },
    },
    async ({ learner, body: { content, ...question } }) => feedback.add(learner.id, 'question', content, question),
  );
};
