/**
 * Provides a fixed set of Japanese practice questions with hints in Chinese. The right option is
 * known only by its place, so whoever reorders options must change that number with them.
 */
export interface SampleQuestion {
  question: string;
  hint: string;
  options: readonly [string, string, string, string];
  /** The place of the right option, from 0. */
  correct: number;
}

/**
 * The gap is two full-width spaces, written as escapes because they can't be told from ordinary
 * ones in an editor.
 */
const BLANK = '（\u3000\u3000）';

export const sampleQuestions: readonly SampleQuestion[] = [
  {
    question: `財布を忘れたので、友達にお金を${BLANK}。あした返すつもりです。`,
    hint: '注意是谁向谁借',
    options: ['貸しました', '借りました', '払いました', '売りました'],
    correct: 1,
  },
  {
    question: `部屋が暗くなってきたので、電気を${BLANK}ください。`,
    hint: '“开灯”的固定搭配',
    options: ['あけて', 'ひらいて', 'はじめて', 'つけて'],
    correct: 3,
  },
  {
    question: '「旅行」の読み方はどれですか。',
    hint: '',
    options: ['りょこう', 'りょうこう', 'りょこ', 'りょうこ'],
    correct: 0,
  },
  {
    question: `人気のある店だから、前の日までに席を${BLANK}しておいたほうがいい。`,
    hint: '事先订好座位',
    options: ['約束', '予想', '予約', '予習'],
    correct: 2,
  },
  {
    question: `赤ちゃんが起きないように、ドアを${BLANK}閉めた。`,
    hint: '形容动作很轻',
    options: ['ずっと', 'そっと', 'きっと', 'もっと'],
    correct: 1,
  },
];
