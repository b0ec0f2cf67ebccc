// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { choose, passGuide } from '../../pages/exam/doing/testing';
import { openApp } from '../../testing/openApp';
import type { subjectClozeAnswerMixin } from './subjectAnswerMixins';

// The pattern is matched against the analysis: `/^$/` demands an empty text, `/./` at least one
// character. The cloze mixin keeps the analysis for `kaoyan`, so the `gaokao` row expects none;
// the grammar mixin sets no such limit.
it.each([
  ['gaokao-cloze1?source=gaokao&paper_id=61&section_code=cloze', /^$/],
  ['gaokao-cloze1?source=kaoyan&paper_id=71&section_code=cloze', /./],
  ['doing-grammar?source=jlpt&paper_id=51&section_code=grammar', /./],
])('the subject %s reveals the key of an answered choice, with an analysis like %s', async (address, analysis) => {
  const app = await openApp(`/pages/exam/${address}&mode=subject`);
  const page = app.state<InstanceType<typeof subjectClozeAnswerMixin>>();
  await passGuide(app);
  // A choice has to be made first, or the reveal returns without asking.
  await choose(app, 'A');
  await page.revealSubjectAnswer();
  const { item } = app.server.house.exams.bank.question(page.question!.question_item_id)!;
  expect(page.subjectAnswerText).toBe(item.answers[0]);
  expect(page.subjectAnswerAnalysis).toMatch(analysis);
});
