/*
 * Checks that a visibility is read strictly and that a save counts only when the answer confirms
 * it.
 */
import { expect, it } from 'vitest';
import { normalizePublicFlag, publicStateLabel, requirePublicStateSaved } from './publicState';

it.each([
  [1, '公开'],
  ['0', '私密'],
  [true, '状态未知'],
  ['01', '状态未知'],
  [undefined, '状态未知'],
])('reads the public state %s as %s', (value, label) => {
  expect(publicStateLabel(normalizePublicFlag(value))).toBe(label);
});

it('takes a visibility for saved only when the server applied all of it to this wordbook', () => {
  const saved = { workbook_id: 7, is_public: '1', allow_collect: 1 };
  // Starts from a correct answer and changes one thing, so that each wrong case built with it
  // fails for a single reason.
  const answer = (changes: object, code = 1) => ({ code, msg: '', data: { ...saved, ...changes } });
  // The id as text and the flag as '1' still match.
  expect(requirePublicStateSaved(answer({}), '7', 1)).toBe(1);
  for (const wrong of [
    answer({ allow_collect: 0 }),
    answer({ workbook_id: 8 }),
    answer({}, 0),
    { code: 1, msg: '', data: null },
  ]) {
    expect(() => requirePublicStateSaved(wrong, 7, 1)).toThrow('公开状态保存结果无效');
  }
});
