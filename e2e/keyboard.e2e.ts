/*
 * Walks through cards, an exercise, a paper and a mock test with key presses, and checks after the
 * steps where the focus is and what the live regions say. Controls are reached by Tab from
 * wherever the last step left the focus, so the steps depend on their order. Texts that may vanish
 * quickly are gathered in the page by an observer and searched afterwards.
 */
import type { Locator, Page } from '@playwright/test';
import { catalogueBook, rightLetter } from '../server/learning/testing';
import { pageOn } from './kit/browser';
import { expect, test } from './kit/fixtures';
import { openAt } from './kit/install';
import { examPage } from './steps/paper';

/** No page has as many stops between one control and the next that is wanted. */
const MOST_STOPS = 60;

/** By the Tab key, from where the keyboard is. */
async function use(control: Locator): Promise<void> {
  const phone = control.page();
  await control.waitFor();
  const isReached = () => control.evaluate((element) => element === document.activeElement);
  // Looks before each press, so a control that already has the focus costs no Tab. After 60
  // presses without reaching it the test fails.
  for (let stops = 0; !(await isReached()); stops += 1) {
    expect(stops, `stops on the way to ${control}`).toBeLessThan(MOST_STOPS);
    await phone.keyboard.press('Tab');
  }
  await phone.keyboard.press('Enter');
}

/** What a screen reader is told of changes that happen elsewhere. */
const told = (phone: Page): Locator => phone.locator('[aria-live]:not([inert] *)');

/** Verdicts go with their question, which a busy machine may not show in time: from here on every text of a live region or a button is kept. */
async function keepTexts(phone: Page): Promise<() => Promise<string>> {
  // A handle keeps pointing at the array in the page, which goes on growing; evaluate would return
  // a copy of the still empty one.
  const texts = await phone.evaluateHandle(() => {
    const kept: string[] = [];
    new MutationObserver((changes) => {
      for (const { target } of changes) {
        // A change of characters is reported on the text node, which has no closest().
        const element = target instanceof Element ? target : target.parentElement;
        kept.push(element?.closest('[aria-live], button')?.textContent ?? '');
      }
    }).observe(document, { subtree: true, childList: true, characterData: true });
    return kept;
  });
  return () => texts.evaluate((kept) => kept.join('\n'));
}

test('a card, an exercise and a paper are done by keyboard alone, in type of 150 %', async ({
  install,
  learner,
  phone,
}) => {
  const { house } = install;
  await learner.post('/workbook/join', { workbook_id: catalogueBook(house, 'n5') });
  await learner.post('/study_setting/save', { daily_goal: 2, guide_classic_errorbook: 1 });
  // The style lasts as long as its document, so it is added again once the paper is opened.
  const enlarge = () => phone.addStyleTag({ content: 'html { font-size: 150% }' });

  const cards = await openAt(phone, '/pages/learn/classic');
  await enlarge();
  await use(cards.getByRole('button', { name: '下一词' }));
  await expect(cards.getByText('2 / 2')).toBeVisible();
  const next = cards.getByRole('button', { name: '完成' });
  await expect(next).toBeFocused();
  // The focus is on the button, yet the card must scroll.
  await phone.keyboard.press('PageDown');
  await expect(cards.getByRole('article')).not.toBeInViewport({ ratio: 0.9 });
  await use(next);

  const exercise = pageOn(phone, 'pages/learn/exercise');
  await expect(exercise).toHaveAccessibleName('练习');
  await expect(exercise).toBeFocused();
  await exercise.getByText('第 1 题').waitFor();
  // The highest id is the session just begun. It is read after the first question is drawn, when
  // the session surely exists.
  const session = house.db.prepare<[], number>('SELECT MAX(id) FROM exercise_session').pluck().get()!;
  const right = rightLetter(house, learner.id, session, 1);
  const option = exercise.getByRole('button', { name: new RegExp(`^选项 ${right}：`) });
  // Must begin before the answer, or the verdict could come and go unseen.
  const textsSince = await keepTexts(phone);
  await use(option);
  // The texts are joined by line breaks, and the flag m lets $ match at the end of each.
  await expect.poll(textsSince).toMatch(new RegExp(`选项 ${right}：.*，正确$`, 'm'));
  await expect.poll(textsSince).toMatch(/回答正确/);
  await expect(told(phone).filter({ hasText: '第 2 题' })).toBeVisible();
  await expect(exercise.getByRole('button', { name: new RegExp(`^选项 ${right}：`) })).toBeFocused();

  await openAt(phone, '/pages/exam/doing-vocab?mode=full&source=jlpt&paper_id=51&section_code=vocab');
  await enlarge();
  const vocab = examPage(phone, 'doing-vocab');
  await use(vocab.getByRole('button', { name: /进入答题/ }));
  await expect(told(phone).filter({ hasText: /第 1 题.*下線「高校」/ })).toBeAttached();
  const answer = vocab.getByRole('radio', { name: /こうこう/ });
  await use(answer);
  await expect(answer).toBeChecked();
  await use(vocab.getByRole('button', { name: '下一题' }));
  await expect(told(phone).filter({ hasText: '第 2 题' })).toBeAttached();
  // The focus goes to the group, not to an option, so that one Tab leads to the first option.
  await expect(vocab.getByRole('radiogroup')).toBeFocused();
  await phone.keyboard.press('Tab');
  await expect(vocab.getByRole('radio').first()).toBeFocused();

  // Here the buttons come and go: the keyboard is never left nowhere.
  const mock = await openAt(phone, '/pages/test/doing');
  await use(mock.getByRole('radio').first());
  await use(mock.getByRole('button', { name: '确认答案' }));
  // 确认答案 gives way to 下一题, and the focus must pass to the new button for the next Enter to press
  // it.
  await expect(mock.getByRole('button', { name: '下一题' })).toBeFocused();
  await phone.keyboard.press('Enter');
  await expect(mock.getByText('2 / 5')).toBeVisible();
  await phone.keyboard.press('Tab');
  await expect(mock.getByRole('radio').first()).toBeFocused();
});
