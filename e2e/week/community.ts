/*
 * Plays the social part of the week: a note, a duel against the trainer, and a round with a team.
 * Each function opens its own page, acts, and waits for the line that proves the result. Only a
 * won duel is booked here; the points for the day's learning are left to the caller.
 */
import { playDuel } from '../steps/duel';
import { tap } from '../steps/tap';
import { DUEL_WON } from './tally';
import { shows, type Week } from './week';
import { readCards } from './words';

/**
 * Sets both how many cards are read and the figures expected afterwards, so the two cannot drift
 * apart.
 */
const TEAM_TARGET = 10;

export async function writeNote(week: Week): Promise<void> {
  const notes = await week.open('notes/index');
  await tap(notes, '新建笔记');
  const editor = week.on('notes/edit');
  await editor.getByPlaceholder('请输入标题').fill('新年问候');
  await editor.getByPlaceholder('记录今天的学习心得...').fill('あけましておめでとうございます');
  await tap(editor, '保存');
  await shows(notes, '新年问候 あけましておめでとうございます');
}

/** Without a mistake. The trainer answers by chance, and once in a long while is as right and quicker. */
export async function duelTrainer(week: Week): Promise<void> {
  await tap(await week.open('pk/index'), /^自我训练/);
  await playDuel(week.phone, week.house, week.learnerId);
  const victory = week.on('pk/victory');
  // Waits for either ending, because `isVisible` answers at once and would take a late victory for
  // a defeat. After a defeat nothing is booked, and the week goes on with a tally that still fits.
  await victory.or(week.on('pk/defeat')).waitFor();
  if (!(await victory.isVisible())) return;
  await shows(victory, `+${DUEL_WON.points} 积分`);
  week.tally.book(DUEL_WON);
}

/** Joins one, and learns its daily target in a team round. */
export async function studyWithTeam(week: Week): Promise<void> {
  await tap(await week.open('team/index'), '加入小队');
  const finder = week.on('team/join');
  await finder.getByRole('tab', { name: '推荐小队' }).click();
  await tap(finder, /早起背词团/, '确定');
  const room = week.on('team/room');
  await tap(room, '准备好了', '开始刷词');
  await readCards(week, TEAM_TARGET);
  // The round is left by hand once the target is read, which leads back to the room.
  await tap(week.on('learn/classic'), '退出学习', '确定');
  await shows(room, `已准备 今日 ${TEAM_TARGET}词`);
  await shows(await week.open('team/index'), `今日已完成 ${TEAM_TARGET}/${TEAM_TARGET} 词`);
}
