/*
 * Takes a learner with a daily goal of five words through the cards, the exercise and the result
 * page. The counter "n / 5" ties the steps together: after a gesture the test waits for the number
 * it must lead to before making the next one. Book and settings are posted first, so the cards
 * open with them in force.
 */
import { catalogueBook } from '../server/learning/testing';
import { pageOn } from './kit/browser';
import { lookAtWhatIsNew, swipeFinger, tapTwice } from './kit/finger';
import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';
import { answerExercise } from './steps/exercise';

test('a day of five words: cards that speak and are swiped, the exercise, the result, the gate', async ({
  install,
  learner,
  phone,
}) => {
  const { house } = install;
  await learner.post('/workbook/join', { workbook_id: catalogueBook(house, 'n5') });
  await learner.post('/study_setting/save', { daily_goal: 5, guide_classic_errorbook: 1 });
  const cards = await openAt(phone, '/pages/learn/classic');
  const expectCard = (number: number) => expect(cards.getByText(`${number} / 5`)).toBeVisible();
  // A negative dx leads to the next card, a positive one back. The box is measured anew on each
  // call, since another word may lay out its card differently.
  const swipe = async (dx: number): Promise<void> => {
    const { x, y, width } = (await cards.getByText('中文释义').boundingBox())!;
    await phone.mouse.move(x + width / 2, y);
    await phone.mouse.down();
    await phone.mouse.move(x + width / 2 + dx, y + 8, { steps: 5 });
    await phone.mouse.up();
  };

  await expectCard(1);
  // Listens before the swipe, because a response that arrives earlier than its listener is missed.
  const spoken = phone.waitForResponse(/\/api\/speech\/word\?/);
  await swipe(-100);
  await expectCard(2);
  expect((await spoken).ok()).toBeTruthy();
  // The tap that follows a brisk swipe counts, and a second one right after it passes no word that nobody has seen.
  await swipeFinger(phone, { x: 300, y: (await cards.getByText('中文释义').boundingBox())!.y }, -200);
  await expectCard(3);
  await expect(cards.getByText('中文释义')).toBeVisible();
  await lookAtWhatIsNew(phone);
  await tapTwice(cards.getByRole('button', { name: '下一词' }));
  await lookAtWhatIsNew(phone);
  // Two counted taps would have led from 3 to 5, so 4 shows that just one was taken.
  await expectCard(4);
  // Nor does it close the question that the first one has opened.
  await tapTwice(cards.getByRole('button', { name: '退出学习' }));
  await lookAtWhatIsNew(phone);
  const question = phone.getByRole('alertdialog');
  await question.getByRole('button', { name: '取消' }).click();
  await question.waitFor({ state: 'detached' });
  await swipe(100);
  await expectCard(3);
  await swipe(100);
  await expectCard(2);
  await phone.reload();
  await expectCard(2);
  // From card 2 three taps lead to 3, 4 and 5, where the button is called '完成'.
  for (const name of ['下一词', '下一词', '下一词', '完成']) {
    await cards.getByRole('button', { name, exact: true }).click();
  }

  await answerExercise(phone, house, learner.id);

  const result = pageOn(phone, 'pages/learn/finish');
  await expect(result).toContainText(/今日目标已完成.*今日目标 5 词，已学习 5 词.*5 \/ 5.*100%/s);
  // Once the goal is reached, a reload asks first, and declining leads to the practice page.
  await phone.reload();
  await phone.getByRole('dialog', { name: '今日目标已完成' }).getByRole('button', { name: '取消' }).click();
  await pageOn(phone, 'pages/practice/index').waitFor();
});
