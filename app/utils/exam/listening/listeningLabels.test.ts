/*
 * Checks that `listeningProblemLabel` reads full-width digits, omits question number 0 and doesn't
 * take 問題12 for 問題1.
 */
import { expect, it } from 'vitest';
import { listeningProblemLabel } from './listeningLabels';

it.each([
  [{ problem_no: '３' }, 4, '問題3  4番'],
  [{ set_title: '問題2　はじめに' }, 0, '問題2'],
  [{ set_title: '問題12　はじめに' }, 7, '7番'],
])('labels %j at number %d as %j', (question, number, label) =>
  expect(listeningProblemLabel(question, number)).toBe(label),
);
