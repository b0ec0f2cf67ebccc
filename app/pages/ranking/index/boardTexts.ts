/*
 * Picks the wording around a ranking board from the choice made, the board at hand and whether a
 * read is under way. The board's status matters most, since an old board must not be presented as
 * the present standing.
 */
import { snapshotMinute } from '../../../utils/ranking/rows';
import { twoDigits } from '../../../utils/time/durationText';
import type { BoardChoice } from './boardAnswer';
import type { ShownBoard } from './boardReader';

const metricTexts = {
  words: {
    unit: '词',
    note: '按首次完成学习的不同词条计数，复习不重复增加；周榜、月榜按首次完成日期统计。',
    invitation: '快去背词冲榜吧',
  },
  points: {
    unit: '积分',
    note: '按实际获得积分统计，消费不减榜单，退款返还不重复计入；周榜、月榜按入账日期统计。',
    invitation: '快去赚积分冲榜吧',
  },
} as const;

const periodTexts = {
  all: { earned: '累计获得', nobody: '暂无排名数据' },
  month: { earned: '本月获得', nobody: '本月还没同学上榜' },
  week: { earned: '本周获得', nobody: '本周还没同学上榜' },
} as const;

/**
 * Only a current board can prove that nobody is ranked. Without a board the failure is named, and
 * an empty older one invites an update.
 */
function emptyTexts({ metric, period }: BoardChoice, board: ShownBoard | null): { title: string; text: string } {
  if (!board) return { title: '排行数据暂不可用', text: '学习记录未丢失，请稍后重试' };
  if (board.status !== 'ready') return { title: '最近榜单暂无排名记录', text: '可点击更新，获取当前排名' };
  return { title: periodTexts[period].nobody, text: metricTexts[metric].invitation };
}

function snapshotLabel(board: ShownBoard | null, loading: boolean): string {
  // No label without a time: `asOf` is 0 when the server gave none.
  if (!board?.asOf) return '';
  // The seconds are the remainder of the Unix time, so 125 ends in 5 seconds.
  const time = `更新时间 ${snapshotMinute(board.asOf)}:${twoDigits(board.asOf % 60)}`;
  if (board.status === 'ready') return time;
  if (board.status === 'failed') return `更新失败 · 最近榜单 · ${time}`;
  return `${loading ? '正在更新 · ' : ''}最近榜单 · ${time}`;
}

/**
 * Points are worded by period, while words keep one label throughout.
 */
export const boardTexts = (choice: BoardChoice, board: ShownBoard | null, loading: boolean) => ({
  ...metricTexts[choice.metric],
  myScoreLabel: choice.metric === 'points' ? periodTexts[choice.period].earned : '已学词条',
  empty: emptyTexts(choice, board),
  snapshot: snapshotLabel(board, loading),
});
