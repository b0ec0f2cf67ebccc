/*
 * Sorts gaokao papers into real ones and the rest, and reads the same choice from a type given by
 * name.
 */
import type { PaperFields } from '../../../utils/exam/papers/fetchPapers';
import { codeOf } from '../../../utils/exam/questions/itemFields';

/** The real gaokao papers, or all others. */
export type PaperScope = 'zhen' | 'lian';

const realPaperSourceTypes = new Set(['real', 'official', 'past', '真题', '高考真题']);
const mockPaperSourceTypes = new Set(['mock', 'mock_ai', 'lian', '模拟题', '模拟训练', '联考测试']);

/**
 * A name that is not among the mock types, an unknown one included, means the real papers.
 */
export const scopeNamed = (type: string): PaperScope => (mockPaperSourceTypes.has(codeOf(type)) ? 'lian' : 'zhen');

/**
 * Rows are tested against the real types alone, so one with an unknown source type falls under
 * "lian".
 */
export const filterPapersByScope = (rows: readonly PaperFields[], scope: PaperScope): PaperFields[] =>
  rows.filter((row) => realPaperSourceTypes.has(codeOf(row.source_type)) === (scope === 'zhen'));
