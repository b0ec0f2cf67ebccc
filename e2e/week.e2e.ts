/*
 * Lives seven days as one learner and compares the app's pages with a tally kept beside it. The
 * steps in `week/` act in the app; what the app should grant for them is booked in `tally`, here
 * or within a step such as `redeem`. The days build on one another, so their order is part of the
 * test: words of one day come back for review on a later one, and the closing checks add up the
 * whole week.
 */
import { test } from './kit/fixtures';
import { askForDeletion, changePassword, redeem } from './week/account';
import { duelTrainer, studyWithTeam, writeNote } from './week/community';
import * as figures from './week/figures';
import { sitPaper } from './week/paper';
import { shadowDialogue, shadowVideo } from './week/shadowing';
import { achievement, CHECK_IN, LISTENING_DONE, QUESTIONS_DONE, TASK_DONE } from './week/tally';
import { Week } from './week/week';
import { chooseBook, review, setGoal, spell, studyAtSpeed, studyCards, takeDictation } from './week/words';

/** The year turns in this week, so its month and its week hold different days. */
const MONDAY = '2026-12-28';

// `test.slow()` triples the time limit, as seven days run in one test.
test('one learner, one week: every page tells the figures that the road has counted', async ({ walk }) => {
  test.slow();
  const week = await Week.signUp(walk, MONDAY);
  const { tally } = week;
  // The checks follow `live`, so whatever a day earns must be booked before its callback ends, or
  // the balance would not match.
  const day = (name: string, live: () => Promise<void>) =>
    test.step(name, async () => {
      await live();
      await figures.checkTasks(week);
      await figures.checkHome(week);
    });

  await day('Monday: a book, a small goal, the first cards', async () => {
    await chooseBook(week);
    await setGoal(week, 5);
    await studyCards(week);
    tally.book(CHECK_IN, TASK_DONE);
  });

  await day("Tuesday: yesterday's words, then a higher goal at speed", async () => {
    await week.nextMorning();
    // Checked in the morning too, when the new day still has none of its own words and the whole
    // goal is open.
    await figures.checkHome(week);
    await review(week);
    tally.book(CHECK_IN, TASK_DONE);
    await figures.checkTasks(week);
    await setGoal(week, 10);
    await studyAtSpeed(week);
    tally.book(achievement('初识单词', 15));
  });

  await day('Wednesday: spelling and reviews', async () => {
    // The tasks page stays open from Tuesday into Wednesday, to see that an open page turns to the
    // new day's figures. It is left before the spelling begins.
    const tasks = await figures.openTasks(week);
    await week.nextMorning();
    await figures.checkOpenTasks(week, tasks);
    await week.leave(tasks);
    await spell(week);
    await review(week);
    tally.book(CHECK_IN, TASK_DONE, achievement('三日之约', 15));
  });

  await day('Thursday: no words, but a paper', async () => {
    await week.nextMorning();
    await sitPaper(week);
    // No `TASK_DONE` here, as no new words are learned.
    tally.book(CHECK_IN, QUESTIONS_DONE, achievement('小试牛刀', 10), achievement('初入考场', 30));
  });

  await day('Friday, in a new year: shadowing, a good for the points, reviews', async () => {
    await week.nextMorning();
    await shadowDialogue(week);
    await shadowVideo(week);
    tally.book(LISTENING_DONE);
    await redeem(week, '动词变形速查表', 30);
    // An extra look between two bookings: the listening and the price are counted, the check-in is
    // not yet.
    await figures.checkTasks(week);
    await review(week);
    tally.book(CHECK_IN, TASK_DONE);
  });

  await day('Saturday: a note, a duel, a team', async () => {
    await week.nextMorning();
    await writeNote(week);
    await duelTrainer(week);
    await studyWithTeam(week);
    tally.book(CHECK_IN, TASK_DONE);
    await week.open('index/index');
  });

  await day('Sunday: a dictation, the whole plan, a new password', async () => {
    await week.nextMorning();
    await takeDictation(week);
    await review(week);
    await studyAtSpeed(week);
    tally.book(CHECK_IN, TASK_DONE, achievement('一周不落', 40));
    // Comes last because it logs the learner out and in again; the day's checks then run in the
    // new login.
    await changePassword(week, 'sakura-2027');
  });

  await test.step('Sunday evening: the week, on every page that tells of it', async () => {
    await figures.checkStatistics(week);
    await figures.checkExamFigures(week);
    // The rank found on the board is handed on, so that the profile must name the same one. The
    // points log comes after the profile because it starts from that open page.
    const rank = await figures.checkLeaderboard(week);
    await figures.checkAchievements(week);
    await figures.checkProfile(week, rank);
    await figures.checkPointsLog(week);
  });

  // Last of all, so that no other check depends on the account after the request.
  await test.step('Farewell', () => askForDeletion(week));
});
