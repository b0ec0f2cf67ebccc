import { Agent } from 'node:http';
import type { ExamSessionRecord } from '../../contract/exam/session';
import type { Walk } from '../../e2e/kit/browser';
import { Install, type Learner, openAt } from '../../e2e/kit/install';
import { inTransaction } from '../../server/database/database';
import { answerTime, median, percentile, row } from './figures';
import { tapToSoundTimes } from './tapToSound';

const PAST_SESSIONS = 500;
const ASKS = 200;

const drill = { mode: 'special', level: 'N5', section_code: 'listening' };
const subject = { mode: 'subject', paper_id: 51, section_code: 'listening' };

async function medianTime({ install, token }: Learner, path: string, body?: object): Promise<number> {
  const agent = new Agent({ keepAlive: true });
  const times: number[] = [];
  while (times.length < ASKS) {
    times.push(await answerTime(`${install.address}/api/practice/${path}`, agent, { headers: { token }, body }));
  }
  agent.destroy();
  return median(times);
}

/** What the listening pages wait for, for a learner who has long been drilling. */
export async function benchExamListening(walk: Walk): Promise<void> {
  const install = await Install.start(walk);
  const learner = install.learner();
  const { db, exams } = install.house;
  inTransaction(db, () => {
    for (let count = 0; count < PAST_SESSIONS; count += 1) {
      const request = { ...drill, examTypeId: 1 + (count % 5), paperId: 0, sectionCode: 'listening', source: '' };
      exams.sessions.submit(learner.id, exams.sessions.start(learner.id, request).id);
    }
  });

  const { session_id } = await learner.post<ExamSessionRecord>('/practice/sessionStart', subject);
  const section = `sessionQuestions?session_id=${session_id}&section_code=listening`;
  row('the questions of a listening section, median', await medianTime(learner, section), 'ms');
  row('the draw of a listening drill, median', await medianTime(learner, 'sessionStart', drill), 'ms');

  const query = `mode=subject&paper_id=51&section_code=listening&session_id=${session_id}&question_no=44`;
  const taps = await tapToSoundTimes(
    learner,
    async (phone) => {
      const page = await openAt(phone, `/pages/exam/listen-intensive?${query}`);
      await page.getByRole('button', { name: '播放本段音频' }).click();
      await page.getByRole('button', { name: /^正在播放/ }).waitFor();
    },
    (tap) => `[aria-label*="播放第 ${1 + ((tap * 3) % 7)} 句"]`,
  );
  row('tap on a sentence to its sound, 95th percentile', percentile(taps, 0.95), 'ms');
}
