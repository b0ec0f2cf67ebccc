import type { Locator } from '@playwright/test';
import { openDialogue, openVideo } from '../steps/shadowing';
import { tap } from '../steps/tap';
import { shows, type Week } from './week';

/** Two of these earn the day's reward, and stay below three minutes with all the real time that the taps may take. */
const LISTENED_SECONDS = 61;

const TAKE_MS = 1200;

/** On a page that has been told to play. */
async function listenAndSpeak(week: Week, player: Locator, pauseButton: string): Promise<void> {
  await player.getByRole('button', { name: pauseButton, exact: true }).waitFor();
  await week.passSeconds(LISTENED_SECONDS);
  week.tally.today.listenedSeconds += LISTENED_SECONDS;
  await tap(player, '开始跟读录音');
  await player.getByRole('button', { name: '停止跟读录音' }).waitFor();
  await week.phone.waitForTimeout(TAKE_MS);
  await tap(player, '停止跟读录音');
  await player.getByRole('button', { name: '开始跟读录音' }).waitFor();
  await week.leave(player);
}

export async function shadowDialogue(week: Week): Promise<void> {
  await week.goToTab('跟读');
  const player = await openDialogue(week.phone);
  await shows(player, '1 / 9');
  await tap(player, '播放');
  await listenAndSpeak(week, player, '暂停');
  await shows(await week.goToTab('跟读'), 'お弁当を買う 场景跟读 进度 1/9 句 今天');
}

export async function shadowVideo(week: Week): Promise<void> {
  await week.goToTab('跟读');
  const player = await openVideo(week.phone);
  await tap(player, '播放第 1 句');
  await listenAndSpeak(week, player, '暂停画面');
  await shows(await week.goToTab('跟读'), '駅から私の家まで 视频跟读 进度 1/12 句 今天');
}
