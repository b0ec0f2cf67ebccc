/*
 * Holds the fixed texts and the error book address for the home page of each exam family that has
 * one.
 */
import type { ExamFamily } from '../../../utils/exam/examFamilies';

/** The families with a home of their own; that of the JLPT is the questions tab. */
export type HomeFamily = Exclude<ExamFamily, 'jlpt'>;

interface HomeTexts {
  hero: { title: string; desc: string; cta: string };
  intro: { title: string; content: string };
  /**
   * Gaokao and the other exams share one error book page, told apart by its theme; kaoyan has a
   * page of its own.
   */
  errorBookUrl: string;
}

/**
 * The record type demands an entry for every home family, so a family added to ExamFamily does not
 * compile until its texts are here.
 */
export const homeTexts: Readonly<Record<HomeFamily, HomeTexts>> = {
  gaokao: {
    hero: {
      title: '高考日语能力考试',
      desc: '针对高考日语考试大纲，精选真题与模拟题，助力高效备考，提升应试能力。',
      cta: '了解高考日语考试',
    },
    intro: {
      title: '高考日语',
      content: '全国统一高考外语科目之一，难度约 N3–N2，考查听力、日语知识运用（语法/完形）、阅读与写作，可替代英语。',
    },
    errorBookUrl: '/pages/exam/error-stats?theme=gaokao',
  },
  kaoyan: {
    hero: {
      title: '考研日语',
      desc: '考研日语是中国研究生入学考试中的外语科目选择之一，适用于报考硕士研究生的考生，助你在考研中脱颖而出。',
      cta: '了解考研日语考试',
    },
    intro: {
      title: '考研日语（203）',
      content: '硕士研究生入学考试外语科目之一，可替代英语，难度约 N2–N1，考查完形、阅读、日译汉与写作（无听力）。',
    },
    errorBookUrl: '/pages/exam/kaoyan-errors',
  },
  others: {
    hero: {
      title: '自定义学习类型',
      desc: '支持创建或导入学习类型，自由编辑题库内容，满足个性化学习需求。',
      cta: '了解更多',
    },
    intro: {
      title: '自定义学习类型',
      content: '支持创建或导入自己的学习类型，自由编辑题库内容，满足个性化学习需求。该功能正在完善中。',
    },
    errorBookUrl: '/pages/exam/error-stats?theme=others',
  },
};
