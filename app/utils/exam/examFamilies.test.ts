/*
 * Checks how words for an exam lead to a family, how the chosen category is stored, and which
 * addresses the special drills get. Two kinds of matching must stay apart: a theme is found by
 * other words too, such as 高考 or ky, while a category takes a family's own name, whatever its case
 * and outer blanks.
 */
import { expect, it } from 'vitest';
import { createFakePhone } from '../../../platform/fake/fakePlatform';
import {
  examFamilyThemes,
  getExamFamilyBackground,
  getExamFamilyTheme,
  normalizeExamCategory,
  readExamCategory,
  saveExamCategory,
} from './examFamilies';
import { buildGaokaoSpecialUrl, buildKaoyanSpecialUrl } from './examModules';

it.each([
  ['Gaokao', 'gaokao'],
  ['高考', 'gaokao'],
  ['ky', 'kaoyan'],
  ['n2', 'jlpt'],
  [undefined, 'jlpt'],
] as const)('colours a page that is opened for "%s" as %s', (word, family) => {
  // Compares by identity: the shared theme object is expected, not a copy.
  expect(getExamFamilyTheme(word)).toBe(examFamilyThemes[family]);
});

it('finds the ground of the other exams under its own name', () => {
  expect(getExamFamilyBackground('qt')).toBe('var(--ex-bg-other)');
});

// Plain objects inherit "constructor", so a bare lookup by key would wrongly find something.
it.each([
  [' KAOYAN ', 'kaoyan'],
  ['考研', 'jlpt'],
  ['other', 'jlpt'],
  ['constructor', 'jlpt'],
])('takes "%s" as the category %s: other words for a family do not count', (value, family) => {
  expect(normalizeExamCategory(value)).toBe(family);
});

it('remembers the category, and does without when the storage fails', () => {
  const phone = createFakePhone();
  const { storage } = phone.platform;
  // Nothing is stored yet, so the given fallback is the answer.
  expect(readExamCategory(storage, 'kaoyan')).toBe('kaoyan');
  saveExamCategory(storage, 'gaokao');
  phone.storageFull = true;
  // The choice is returned although it could not be written; the next read still finds the earlier
  // one.
  expect(saveExamCategory(storage, 'others')).toBe('others');
  expect(readExamCategory(storage)).toBe('gaokao');
});

it('leads to the drills of both entrance exams', () => {
  expect(buildGaokaoSpecialUrl(' 完形专项训练')).toBe(
    '/pages/exam/gaokao-cloze1?mode=special&source=gaokao&exam_type_id=6&section_code=cloze',
  );
  expect(buildKaoyanSpecialUrl('日译汉')).toBe(
    '/pages/exam/kaoyan-translate?mode=special&source=kaoyan&exam_type_id=7&section_code=translation',
  );
  // An empty text means that there is no drill to open.
  expect([buildGaokaoSpecialUrl('作文'), buildKaoyanSpecialUrl('写作'), buildKaoyanSpecialUrl('作文', 0)]).toEqual([
    '',
    '',
    '',
  ]);
});
