/*
 * Tests the recordings by the real sound elements of the page rather than by its labels alone. A
 * patched play method collects each element, and the tests ask which of them are running and at
 * what second. One test carries a single session through several sections and back, the other
 * plays one sentence at two speeds, in the built app and in the development app posing as an
 * iPhone.
 */
import type { Page } from '@playwright/test';
import type { ScoreDetail } from '../contract/exam/results';
import type { ExamSessionRecord, SessionQuestions } from '../contract/exam/session';
import { openOnIPhone, startDevApp } from './kit/devApp';
import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';
import { enterSection, examPage, handIn, jumpToQuestion } from './steps/paper';

/** Keeps every sound that was ever played. */
const watchSounds = (phone: Page) =>
  phone.addInitScript(`
    globalThis.sounds = [];
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      if (!sounds.includes(this)) sounds.push(this);
      return play.call(this);
    };`);

/** Where the sounds stand that are playing now. */
const playing = (phone: Page) =>
  phone.evaluate<number[]>('sounds.filter((sound) => !sound.paused).map((sound) => sound.currentTime)');

test('a paper is sat from its grammar over the reading pages and its recordings to the score', async ({
  learner,
  phone,
}) => {
  const { session_id } = await learner.post<ExamSessionRecord>('/practice/sessionStart', {
    mode: 'full',
    paper_id: 51,
  });
  // Moves the session on the server before a page is opened, so the walk need not pass the
  // questions before 38.
  await learner.post('/practice/jumpQuestion', { session_id, target_question_no: 38 });
  // Carries the session id, so that opening a page again continues the same session instead of
  // depending on a new one.
  const address = (page: string, section: string) =>
    `/pages/exam/${page}?mode=full&source=jlpt&paper_id=51&section_code=${section}&session_id=${session_id}`;
  const enter = (name: string) => enterSection(phone, name);
  const jump = (from: string, no: number) => jumpToQuestion(examPage(phone, from), no);
  // Must come before the page is opened, as an init script runs only in documents loaded
  // afterwards. Each later load begins with an empty list of sounds.
  await watchSounds(phone);
  await openAt(phone, address('doing-grammar', 'grammar'));

  await (await enter('doing-grammar')).getByRole('button', { name: '下一题型' }).click();
  await (await enter('reading-stem')).getByRole('button', { name: '下一题' }).click();
  // The guide of the section has been read.
  await jump('reading-fill', 43);
  const notice = examPage(phone, 'reading-image');
  await expect(notice.getByRole('img', { name: '原卷图像' })).toBeVisible();
  await notice.getByRole('radio').first().click();
  await notice.getByRole('button', { name: '下一题型' }).click();

  const listening = await enter('listen-main');
  await listening.getByRole('radio', { name: /たまごと\sパン/ }).click();
  // Lets the recording run to at least second 3, so there is a place to come back to.
  await expect(listening.getByText(/00:0[3-9]/)).toBeVisible();
  await openAt(phone, address('listen-main', 'listening'));
  await enter('listen-main');
  await listening.getByText('音频播放中...').waitFor();
  // A recording that began again from 0 would most likely stand below this. The limit is lower
  // than the 3 seconds seen above, which leaves room for a place that was noted a little earlier.
  expect((await playing(phone))[0]).toBeGreaterThan(1.8);

  await jump('listen-main', 62);
  await listening.getByText('問題4  62番').waitFor();
  await listening.getByText('音频播放中...').waitFor();
  // The recording left behind must have stopped, or two would be counted.
  expect(await playing(phone)).toHaveLength(1);
  // Jumps to 0.3 seconds before the end, so the recording finishes by itself without being heard
  // in full. The last entry is the element that joined the list latest; one that is played again
  // keeps its old place.
  await phone.evaluate('sounds.at(-1).currentTime = sounds.at(-1).duration - 0.3');
  await listening.getByText('音频已播放完毕').waitFor();
  // Goes back to a reading question and returns to 62, where a recording that has finished must
  // not start again.
  await jump('listen-main', 41);
  await enter('reading-stem');
  await jump('reading-stem', 62);
  await (await enter('listen-main')).getByText('音频已播放完毕').waitFor();
  expect(await playing(phone)).toEqual([]);

  await handIn(listening);
  const score = await learner.get<ScoreDetail>('/practice/scoreDetail', { session_id });
  // The option with たまご is the only one chosen in this section here, so the whole score comes from
  // it.
  expect(score.section_scores.at(-1)).toMatchObject({ section_code: 'listening', score: 3 });
});

for (const isOnIPhone of [false, true]) {
  test(`a sentence is heard whole and without the next, slowly and fast${isOnIPhone ? ' on an iPhone' : ''}`, async ({
    learner,
    install,
    walk,
  }) => {
    const subject = { mode: 'subject', paper_id: 51, section_code: 'listening' };
    const { session_id } = await learner.post<ExamSessionRecord>('/practice/sessionStart', subject);
    const { list } = await learner.get<SessionQuestions>('/practice/sessionQuestions', { session_id });
    // Dropping five segments leaves the sixth and seventh in front, which fits the '第 6 句' in the
    // names of the buttons.
    const [sentence, next] = list[0]!.audio_segments!.slice(5);
    // The development app passes its requests on to the same server, so the session started above
    // is known there too.
    const phone = await learner.newPhone({}, isOnIPhone ? await startDevApp(walk, install.address) : undefined);
    await watchSounds(phone);
    const query = new URLSearchParams({ ...subject, paper_id: '51', session_id: `${session_id}`, question_no: '44' });
    const page = await (isOnIPhone ? openOnIPhone : openAt)(phone, `/pages/exam/listen-intensive?${query}`);
    const rate = page.getByRole('button', { name: '调整播放倍速' });

    for (const shown of ['2×', '0.75×']) {
      // Each click moves on to another speed, so the button is pressed until it shows the wanted
      // one. A label that never comes up would keep this going until the test times out.
      while ((await rate.textContent())?.trim() !== shown) await rate.click();
      await page.getByRole('button', { name: /^播放第 6 句/ }).click();
      // Without this wait the next line could match the button before the sentence has begun. The
      // ^ matters as well, because '正在播放第 6 句' contains the name of the idle button.
      await page.getByRole('button', { name: /^正在播放第 6 句/ }).waitFor();
      await page.getByRole('button', { name: /^播放第 6 句/ }).waitFor();
      await expect.poll(() => playing(phone)).toEqual([]);
      const stoppedMs = await phone.evaluate<number>('sounds.at(-1).currentTime * 1000');
      // For a sentence ending at 5000 ms and a next one starting at 5400 ms, a stop above 4900 and
      // below 5400 passes: heard to its end, with nothing of the next.
      expect(stoppedMs).toBeGreaterThan(sentence!.end_ms - 100);
      expect(stoppedMs).toBeLessThan(next!.start_ms);
    }
  });
}
