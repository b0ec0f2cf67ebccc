/*
 * Checks that a printed explanation is shown only when its text, ranges, evidence and paper agree.
 * `item` builds a question whose snapshot fits, and each refused case changes one field of the
 * content or asks for another paper.
 */
import { describe, expect, it } from 'vitest';
import { digest, options, owner, sealed } from '../../../utils/exam/snapshots/testing';
import { validateSourceAnalysisSnapshot } from './sourceAnalysis';

describe('a printed explanation', () => {
  const html = '<p>【原资料解析】<br>𠮷&amp;<u>猫</u>。</p>';
  const item = (change: object) => {
    const snapshot = sealed('source-analysis-rich');
    // 𠮷 is one code point but two UTF-16 units, so 猫 stands at 2 here and would stand at 3 if
    // units were counted. The prefix has 8 code points with its line break, which moves the range
    // 2–3 to 10–11 in the whole analysis.
    const content = {
      role: 'original_printed_explanation',
      source_body: '𠮷&猫。',
      prefix: '【原资料解析】\n',
      source_ranges: [{ start: 2, end: 3, text: '猫' }],
      analysis_ranges: [{ start: 10, end: 11, text: '猫' }],
      analysis_html: html,
      source_evidence: {
        source_id: snapshot.source_id,
        source_pdf_sha256: digest,
        source_page: 1,
        source_sidecar_sha256: digest,
        source_review_sha256: digest,
      },
      source_ranges_coordinate_space: 'source_body_unicode_codepoints',
      analysis_ranges_coordinate_space: 'prefixed_analysis_unicode_codepoints',
      ...change,
    };
    return {
      question_item_id: 4,
      options,
      analysis: '【原资料解析】\n𠮷&猫。',
      source_analysis_status: 'valid',
      source_analysis_owner: owner,
      source_analysis_rich: { ...snapshot, schema: 'original-analysis-rich-snapshot-v1', content },
    };
  };

  it('is shown with its underlines, counted in code points', () =>
    expect(validateSourceAnalysisSnapshot(item({}), 12)).toEqual({
      sourceAnalysisStatus: 'valid',
      sourceAnalysisHtml: html,
    }));

  // In turn: another paper, stored HTML that differs in one character, a range counted in UTF-16
  // units, a range not moved by the prefix, and evidence without its fields.
  it.each([
    [{}, 13],
    [{ analysis_html: html.replace('。', '！') }, 12],
    [{ source_ranges: [{ start: 3, end: 4, text: '猫' }] }, 12],
    [{ analysis_ranges: [{ start: 2, end: 3, text: '猫' }] }, 12],
    [{ source_evidence: {} }, 12],
  ])('is withheld with %j on paper %i', (change, paperId) =>
    expect(validateSourceAnalysisSnapshot(item(change), paperId)).toEqual({
      sourceAnalysisStatus: 'invalid',
      sourceAnalysisHtml: '',
    }),
  );
});
