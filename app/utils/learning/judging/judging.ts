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
