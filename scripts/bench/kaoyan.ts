import { readFileSync } from 'node:fs';
import type { CompiledPaper } from '../../contract/exam/paper';
import type { Walk } from '../../e2e/kit/browser';
import { Install, openAt } from '../../e2e/kit/install';
import { median, row } from './figures';
import { timeToShow } from './timeToShow';

/** Of 40 choices each: 520 rows in the error book. */
const PAPERS = 13;
const ROUNDS = 100;

/** What a learner waits for while writing an essay, and before a long error book. */
export async function benchKaoyan(walk: Walk): Promise<void> {
  const install = await Install.start(walk);
  const learner = await install.learner();
  const { exams } = install.house;
  const compiled = readFileSync('content/compiled/papers/kaoyan-2025/paper.json', 'utf8');
  const ids = Array.from({ length: PAPERS }, (_, index) => index + 1);
  exams.bank.replace(ids.map((id) => JSON.parse(compiled.replaceAll('"id":71', `"id":${id}`)) as CompiledPaper));
  const start = (paperId: number) =>
    exams.sessions.start(learner.id, { mode: 'full', paperId, sectionCode: '', examTypeId: 0, level: '', source: '' });

  for (const paperId of ids) {
    const { id } = start(paperId);
    for (const { item } of exams.bank.require(paperId).questions) {
      const answer = item.answers[0] === 'A' ? 'B' : 'A';
      exams.sessions.answer(learner.id, id, { itemId: item.id, answer, costMs: 8000 });
    }
    exams.sessions.submit(learner.id, id);
  }

  const essay = { session_id: start(1).id, question_item_id: exams.bank.require(1).questions.at(-1)!.item.id };
  const saves: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const began = performance.now();
    await learner.post('/practice/answerSubmitV2', { ...essay, user_answer: String(round).padEnd(2000, 'あ') });
    saves.push(performance.now() - began);
  }
  row('kaoyan, saving an essay of 2,000 characters: median', median(saves), 'ms');

  const phone = await learner.newPhone();
  const drawings: number[] = [];
  for (let round = 0; round < 5; round++) {
    const home = await openAt(phone, '/pages/exam/kaoyan');
    const shown = timeToShow(phone, { text: '没有更多错题啦' });
    await home.getByRole('button', { name: '错题本' }).click();
    drawings.push(await shown);
  }
  row(`kaoyan, tap to an error book of ${PAPERS * 40} rows: median`, median(drawings), 'ms');
}
