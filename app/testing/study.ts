import type { LearningTaskRecord } from '../../contract/vocabulary/learning';
import type { StudySetting } from '../../contract/study';
import { catalogueBook, granted, ownBook } from '../../server/learning/testing';
import type { TestLearner, TestServer } from '../../server/testing';
import { appServer, TestApp } from './openApp';

/** A learner with a wordbook, and their phone. */
export interface Study {
  app: TestApp;
  server: TestServer;
  learner: TestLearner;
  bookId: number;
  /** In the book's order. */
  entryIds: number[];
  /** Opens today's round. */
  classic: string;
}

/** The book has the first `words` of the N5 book. The app is not open yet, and the exercise's first-use guide was seen. */
export async function newStudy({
  words = 20,
  ...setting
}: { words?: number } & Partial<StudySetting> = {}): Promise<Study> {
  const app = new TestApp(await appServer());
  const { server, learner } = app;
  const entryIds = server.house.db
    .prepare<number[], number>('SELECT entry_id FROM workbook_word WHERE workbook_id = ? ORDER BY position LIMIT ?')
    .pluck()
    .all(catalogueBook(server.house, 'n5'), words);
  const bookId = ownBook(server.house, learner.id, entryIds);
  granted(await learner.post('/workbook/join', { workbook_id: bookId }));
  granted(
    await learner.post('/study_setting/save', {
      daily_goal: 10,
      sort_order: 'asc',
      guide_classic_errorbook: 1,
      ...setting,
    }),
  );
  return { app, server, learner, bookId, entryIds, classic: `/pages/learn/classic?workbook_id=${bookId}` };
}

export const isOn = (app: TestApp, page: string): boolean => app.address().split('?')[0] === `/pages/${page}`;

/** The entry of the study card that is shown; 0 when none is. */
export const shownEntryId = (app: TestApp): number =>
  app.state<{ wordData: { entryId: number } | null }>().wordData?.entryId ?? 0;

/** What the phone sent to a path, in its order. */
export const sentTo = (app: TestApp, path: string): Record<string, unknown>[] =>
  app.phone.asked(path).map(({ body }) => JSON.parse(body ?? '{}') as Record<string, unknown>);

/** Lets the server answer a request for a task, but with these fields changed: for what ours never sends. */
export function alterTask({ app, learner }: Study, changes: (task: LearningTaskRecord) => object): void {
  const altered = (task: LearningTaskRecord) => ({ ...task, ...changes(task) });
  app.phone.answer('/workbook/learningTaskPrepare', async ({ json }) => {
    const answer = await learner.post<{ task: LearningTaskRecord }>('/workbook/learningTaskPrepare', json);
    return { statusCode: 200, data: { ...answer, data: { ...answer.data, task: altered(answer.data.task) } } };
  });
  app.phone.answer('/workbook/learningTaskState', async ({ query }) => {
    const answer = await learner.get<LearningTaskRecord>('/workbook/learningTaskState', Object.fromEntries(query));
    return { statusCode: 200, data: { ...answer, data: altered(answer.data) } };
  });
}
