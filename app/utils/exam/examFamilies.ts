import type { ExamFamily } from '../../../contract/exam/examTypes';
import type { KeyValueStore } from '../../../platform/platform';
import { safeGetStorage, safeSetStorage } from '../storage/safeStorage';

export type { ExamFamily };

export interface ExamFamilyTheme {
  primary: string;
  secondary: string;
  /** Dark enough for small words on the light grounds, and for white words on it. */
  accent: string;
  gradient: string;
  /** The ground of a button that leads on: `gradient` is too light for white words. */
  button: string;
  heroBg: string;
  /** The picture of the hero banner, and the widest share of the banner that its text may take; both empty where there is none. */
  heroImg: string;
  heroTextMax: string;
  shadow: string;
  lightBg: string;
  lightBorder: string;
  pageClass: string;
}

export const examFamilyThemes: Readonly<Record<ExamFamily, ExamFamilyTheme>> = {
  jlpt: {
    primary: '#1BA874',
    secondary: '#3DBF8A',
    accent: '#058257',
    gradient: 'linear-gradient(135deg, #3DBF8A, #1BA874)',
    button: 'linear-gradient(135deg, #05885b, #057b52)',
    heroBg: 'linear-gradient(135deg, #EDF6F2 0%, #B8E2D3 100%)',
    heroImg: '/static/hero/jlpt-bg.png',
    heroTextMax: '66%',
    shadow: 'rgba(27,168,116,0.35)',
    lightBg: '#F5FBF8',
    lightBorder: '#B9E7D4',
    pageClass: 'page-green',
  },
  gaokao: {
    primary: '#7c3aed',
    secondary: '#8b5cf6',
    accent: '#6d28d9',
    gradient: 'linear-gradient(135deg, #8b5cf6, #7c3aed)',
    button: 'linear-gradient(135deg, #7c3aed, #6d28d9)',
    heroBg: 'linear-gradient(135deg, #F3ECFD 0%, #EEE3FC 100%)',
    heroImg: '',
    heroTextMax: '',
    shadow: 'rgba(124,58,237,0.35)',
    lightBg: '#F9F6FE',
    lightBorder: '#ddd6fe',
    pageClass: 'page-purple',
  },
  kaoyan: {
    primary: '#2563eb',
    secondary: '#3b82f6',
    accent: '#1d4ed8',
    gradient: 'linear-gradient(135deg, #3b82f6, #2563eb)',
    button: 'linear-gradient(135deg, #2563eb, #1d4ed8)',
    heroBg: 'linear-gradient(135deg, #E9F3FE 0%, #D3E9FD 100%)',
    heroImg: '/static/hero/kaoyan-bg.png',
    heroTextMax: '76%',
    shadow: 'rgba(37,99,235,0.35)',
    lightBg: '#F5F9FE',
    lightBorder: '#bfdbfe',
    pageClass: 'page-blue',
  },
  others: {
    primary: '#FE6E0E',
    secondary: '#FE9D58',
    accent: '#AC3C06',
    gradient: 'linear-gradient(135deg, #FE9D58, #FE6E0E)',
    button: 'linear-gradient(135deg, #c2410c, #AC3C06)',
    heroBg: 'linear-gradient(180deg, #FEEEE6 0%, #FEF6F1 100%)',
    heroImg: '/static/hero/others-bg.png',
    heroTextMax: '56%',
    shadow: 'rgba(254,110,14,0.35)',
    lightBg: '#FEF8F4',
    lightBorder: '#FEDDCD',
    pageClass: 'page-orange',
  },
};

/** What records and page addresses call a family. */
const examFamilyAliases: ReadonlyMap<string, ExamFamily> = new Map(
  Object.entries({
    jlpt: ['jlpt'],
    gaokao: ['gaokao', '高考', '高考日语', 'gk'],
    kaoyan: ['kaoyan', '考研', '考研日语', 'ky'],
    others: ['others', 'other', '其他', '其它', 'qt'],
  }).flatMap(([family, words]) => words.map((word) => [word, family as ExamFamily] as const)),
);

const familyOf = (word = ''): ExamFamily => examFamilyAliases.get(word.toLowerCase()) ?? 'jlpt';

export const getExamFamilyTheme = (word?: string): ExamFamilyTheme => examFamilyThemes[familyOf(word)];

/** The ground of the family's pages, as the style sheet has it. */
export function getExamFamilyBackground(word?: string): string {
  const family = familyOf(word);
  return `var(--ex-bg-${family === 'others' ? 'other' : family})`;
}

/** For the root of a page: everything on it takes its colours from these. */
export function getExamFamilyCssVars(word?: string): Record<`--${string}`, string> {
  const { primary, secondary, accent, button, lightBg, lightBorder } = getExamFamilyTheme(word);
  return {
    '--ac': primary,
    '--ac2': secondary,
    '--ac-d': accent,
    '--ac-grad': button,
    '--ac-bg': lightBg,
    '--ac-bd': lightBorder,
  };
}

const CATEGORY_KEY = 'quiz_exam_category';

/** Only the family's own name counts here. */
export function normalizeExamCategory(value: unknown): ExamFamily {
  const name = String(value ?? '')
    .trim()
    .toLowerCase();
  return Object.hasOwn(examFamilyThemes, name) ? (name as ExamFamily) : 'jlpt';
}

/** The family last chosen on the questions home. */
export function readExamCategory(storage: Pick<KeyValueStore, 'get'>, fallback: ExamFamily = 'jlpt'): ExamFamily {
  return normalizeExamCategory(safeGetStorage(storage, CATEGORY_KEY) || fallback);
}

export function saveExamCategory(storage: Pick<KeyValueStore, 'set'>, value: unknown): ExamFamily {
  const family = normalizeExamCategory(value);
  safeSetStorage(storage, CATEGORY_KEY, family);
  return family;
}

export const buildQuizHomeUrl = (value: unknown): string => `/pages/quiz/index?source=${normalizeExamCategory(value)}`;
