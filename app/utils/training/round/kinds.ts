/*
 * Keeps in one table what Training and TrainingRound look up by the kind of a round: its right
 * answer, whether it goes by ear, its pace and its texts. RoundKindName is taken from the keys, so
 * a new entry widens that type by itself.
 */
import type { TrainingWord } from '../trainingWord';

/** In what spelling and dictation differ, besides their question. */
interface RoundKind {
  rightAnswer(word: TrainingWord): string;
  /** The learner chooses among meanings, and hears each word as it comes up. */
  isByEar: boolean;
  /**
   * Has to be a whole number above 0: the countdown takes off 1 a second and moves on only at
   * exactly 0.
   */
  autoNextSeconds: number;
  texts: Record<'title' | 'list' | 'start' | 'hint' | 'sheet' | 'back' | 'noAnswer' | 'exit' | 'done', string>;
}

export const roundKinds = {
  spell: {
    rightAnswer: ({ kana }) => kana,
    isByEar: false,
    autoNextSeconds: 1,
    texts: {
      title: '拼写练习',
      list: '3. 待拼写单词列表 ',
      start: '开始拼写',
      hint: '拼写过程中遇到不会的单词可标记，练习结束后可查看解析',
      sheet: '选择合适的练习范围，让拼写练习更高效',
      back: '返回拼写练习',
      noAnswer: '请先输入答案',
      exit: '当前拼写进度将不会保存，确认退出？',
      done: '拼写练习完成！',
    },
  },
  dictation: {
    rightAnswer: ({ cn }) => cn,
    isByEar: true,
    autoNextSeconds: 2,
    texts: {
      title: '听写练习',
      list: '3. 待听写单词列表 ',
      start: '开始听写',
      hint: '听写过程中遇到不会的单词可标记，练习结束后可查看解析',
      sheet: '选择合适的练习范围，让听写练习更高效',
      back: '返回听写练习',
      noAnswer: '请先选择答案',
      exit: '当前听写进度将不会保存，确认退出？',
      done: '听写练习完成！',
    },
  },
} as const satisfies Record<string, RoundKind>;

export type RoundKindName = keyof typeof roundKinds;
