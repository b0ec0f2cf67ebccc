/*
 * Checks the source named for an error and whether it counts as a drill.
 */
import { expect, it } from 'vitest';
import { isSpecialPracticeRecord, practiceSourceLabel } from './questionTypeLabels';

// Padding and capitals in ' GAOKAO ' are ignored, and a blank module code does not make a drill.
it.each([
  [{ exam_category: ' GAOKAO ', paper_title: '联考', is_special: '1' }, '高考日语', true],
  [{ paper_title: '期末考试', special_module_code: ' ' }, '期末考试', false],
  [{ paper_title: '专项训练·语法', exam: 'N3 语法专项训练' }, '来源待确认', true],
  [{ paper_title: '真题', special_module_label: '语法' }, '来源待确认', true],
  [{ paper_title: 'Test 3' }, '来源待确认', false],
])('the error %j comes from %s (a drill: %s)', (record, source, special) =>
  expect([practiceSourceLabel(record), isSpecialPracticeRecord(record)]).toEqual([source, special]),
);
