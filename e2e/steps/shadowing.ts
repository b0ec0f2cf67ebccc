import type { Locator, Page } from '@playwright/test';
import { pageOn } from '../kit/browser';
import { tap } from './tap';

/** From the shadowing tab into a dialogue of nine lines, "お弁当を買う". Answers its player. */
export async function openDialogue(phone: Page): Promise<Locator> {
  await tap(pageOn(phone, 'pages/listen/index'), '场景跟读');
  for (const title of ['购物与用餐', 'お弁当を買う']) await phone.getByText(title).click();
  return pageOn(phone, 'pages/listen/record-flow');
}

/** From the shadowing tab into a video of twelve lines, "駅から私の家まで". Answers its player. */
export async function openVideo(phone: Page): Promise<Locator> {
  await tap(pageOn(phone, 'pages/listen/index'), '视频跟读');
  await phone.getByText('駅から私の家まで').click();
  return pageOn(phone, 'pages/listen/video');
}
