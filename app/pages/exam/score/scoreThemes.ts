/*
 * Holds one set of colours and banner words per theme name and looks a set up by that name. The
 * names come from outside the table, so the lookup accepts a plain string and answers an unknown
 * one with the green set.
 */
import type { ExamFamily } from '../../../utils/exam/examFamilies';

export interface ScoreTheme {
  /**
   * Does not lead back to one theme: green and red are both `jlpt`, orange and other are both
   * `others`.
   */
  family: ExamFamily;
  primary: string;
  lightBg: string;
  lightBorder: string;
  /** The main button, from left to right. Its right end is also the colour of small words. */
  button: readonly [string, string];
  bannerMain: string;
}

const JLPT_BANNER = '备考JLPT？系统课程带你通关';
const OTHER_BANNER = '日语进阶？系统课程带你提升';

/**
 * `satisfies` checks each set against ScoreTheme and still keeps the literal keys, which the cast
 * in `scoreTheme` relies on.
 */
const scorePageThemes = {
  green: {
    family: 'jlpt',
    primary: '#1BA874',
    lightBg: '#EAF7F0',
    lightBorder: '#1BA874',
    button: ['#05885b', '#057b52'],
    bannerMain: JLPT_BANNER,
  },
  blue: {
    family: 'kaoyan',
    primary: '#2563eb',
    lightBg: '#eff6ff',
    lightBorder: '#bfdbfe',
    button: ['#2563eb', '#1d4ed8'],
    bannerMain: '备考考研日语？系统课程带你上岸',
  },
  orange: {
    family: 'others',
    primary: '#f97316',
    lightBg: '#fff7ed',
    lightBorder: '#fdba74',
    button: ['#c2410c', '#AC3C06'],
    bannerMain: OTHER_BANNER,
  },
  red: {
    family: 'jlpt',
    primary: '#dc2626',
    lightBg: '#fef2f2',
    lightBorder: '#fecaca',
    button: ['#dc2626', '#b91c1c'],
    bannerMain: JLPT_BANNER,
  },
  purple: {
    family: 'gaokao',
    primary: '#7c3aed',
    lightBg: '#f5f3ff',
    lightBorder: '#c4b5fd',
    button: ['#7c3aed', '#6d28d9'],
    bannerMain: '备考高考日语？系统课程带你上岸',
  },
  other: {
    family: 'others',
    primary: '#0d9488',
    lightBg: '#f0fdfa',
    lightBorder: '#99f6e4',
    button: ['#0f766e', '#115e59'],
    bannerMain: OTHER_BANNER,
  },
} as const satisfies Record<string, ScoreTheme>;

/**
 * The own-key test keeps a name such as `constructor` from finding an inherited member of the
 * object.
 */
export const scoreTheme = (name: string): ScoreTheme =>
  scorePageThemes[Object.hasOwn(scorePageThemes, name) ? (name as keyof typeof scorePageThemes) : 'green'];
