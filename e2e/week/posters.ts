import { expect, type Locator } from '@playwright/test';
import { tap } from '../steps/tap';
import { phrasePattern, shows, type Week } from './week';

/** Runs in the page. Answers a list that takes every text which is drawn on a canvas from now on. */
function watchDrawing(): string[] {
  const texts: string[] = [];
  const { fillText } = CanvasRenderingContext2D.prototype;
  CanvasRenderingContext2D.prototype.fillText = function (text, ...place) {
    texts.push(text);
    fillText.call(this, text, ...place);
  };
  return texts;
}

/** Shares what a page shows: the phrases must stand in the preview and in the picture that is saved. Ends on that page again. */
export async function checkPoster(week: Week, from: Locator, ...phrases: string[]): Promise<void> {
  const { phone } = week;
  await tap(from, /^分享/);
  const poster = week.on('learn/share-data');
  await shows(poster, ...phrases);

  const drawn = await phone.evaluateHandle(watchDrawing);
  // The album is asked for once.
  const allow = phone.getByRole('button', { name: '继续', exact: true });
  await phone.addLocatorHandler(allow, () => allow.click());
  await tap(poster, '保存分享图片');
  await expect(phone.getByText('已下载').last()).toBeVisible();
  await phone.removeLocatorHandler(allow);
  const texts = (await drawn.jsonValue()).join(' ');
  for (const phrase of phrases) expect(texts).toMatch(phrasePattern(phrase));
  await week.leave(poster);
}
