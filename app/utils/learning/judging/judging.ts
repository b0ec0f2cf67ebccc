/** What speed study and review have in common: words come in groups, and the learner says which they know. */

export const GROUP_SIZE = 6;

export type Verdict = 'known' | 'unknown';

export interface JudgedWord {
  key: string | number;
  jp: string;
  kana: string;
  pos: string;
  meaning: string;
  expanded: boolean;
  verdict: Verdict | null;
  /** The server has its verdict, which can no longer be changed. */
  settled: boolean;
}

export const groupCountOf = (wordCount: number): number => Math.ceil(wordCount / GROUP_SIZE);

/** Groups count from 1. */
export const groupOf = <Word>(words: readonly Word[], groupNo: number): Word[] =>
  words.slice((groupNo - 1) * GROUP_SIZE, groupNo * GROUP_SIZE);

export const SAVE_AND_EXIT = '保存已判断的当前结果并退出？未判断的单词不会计入完成。';

/** Offered when the server can't be told, but the phone has kept all that was judged. */
export const deferredExitDialog = {
  title: '暂存进度并退出？',
  content: '本次结果尚未同步到服务器，已安全暂存在本机。下次进入会继续用同一提交记录恢复，不会重复计数。',
  confirmText: '暂存并退出',
  cancelText: '继续重试',
} as const;
