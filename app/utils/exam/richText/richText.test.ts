/*
 * Pins down how question HTML is reduced, refused and read as text, and how stems and passages are
 * prepared from it. Most cases are tables of input and expected output, so a new rule usually
 * means a new row. The refusals matter as much as the results, since callers rely on an error for
 * mark-up that cannot be shown faithfully.
 */
import { describe, expect, it } from 'vitest';
import { stripQuestionNumberPrefix, stripQuestionNumberPrefixHtml } from './questionNumberPrefix';
import { DOUBLE_UNDERLINE_TAG, examHtmlToText, hasVisibleText, sanitizeExamHtml } from './sanitizeExamHtml';
import { underlinePassagePhrases } from './underlinePassagePhrases';

/**
 * Puts the rows directly into the table; cases that need a tbody are written out by hand.
 */
const table = (...rows: string[]) => `<table>${rows.map((row) => `<tr>${row}</tr>`).join('')}</table>`;
const cell = '<td>1</td>';

describe('the HTML of a question', () => {
  // Some rows look alike but differ on purpose. A u is underlined by itself, so a double style is
  // enough for it, whereas a span must name the underline too. A line height of 2.0 is not among
  // the accepted spellings and is dropped, while an indent of 32px becomes 2em.
  it.each([
    [null, ''],
    ['<P CLASS="x>y" onclick="run()">Hi</P>', '<p>Hi</p>'],
    ['<a href="javascript:run()">link</a><img src=x onerror=run()>', 'link'],
    ['<script>run()</script><!-- note -->ok</script>', 'ok'],
    ['<<x>table><<x>img src=x onerror=run()>', '&lt;table>&lt;img src=x onerror=run()>'],
    ['a < b &amp; c', 'a &lt; b &amp; c'],
    ['<span style="text-decoration: underline double"><span>X</span></span>', `${DOUBLE_UNDERLINE_TAG}X</u>`],
    ['<u style="text-decoration-style&colon; double !important">X</u>', `${DOUBLE_UNDERLINE_TAG}X</u>`],
    ['<span style="text-decoration-style: double">X</span><br/></br>', 'X<br>'],
    ['<p style="text-indent:32px;line-height:1.7">', '<p style="text-indent: 2em; line-height: 1.7;">'],
    ['<p style="line-height: 2.0">', '<p>'],
  ])('%s is reduced to %s', (html, safe) => {
    expect(sanitizeExamHtml(html)).toBe(safe);
    // A second run must change nothing, because stripping a question number sanitises HTML that
    // has already been through it.
    expect(sanitizeExamHtml(safe)).toBe(safe);
  });

  // The rowspan covers column 0 of the first two rows, so the only cell of the second row lands in
  // column 1, and the colspan fills the third: three rows of two places.
  it.each([
    table('<td rowspan="2">1</td><th><b>2</b></th>', cell, '<td colspan="2">3<br>4</td>'),
    '<p><ruby>漢字<rp>(</rp><rt>かんじ</rt><rp>)</rp></ruby></p>',
  ])('%s stays as it is', (html) => expect(sanitizeExamHtml(html)).toBe(html));

  // The codes are written without their "exam_" prefix. Tables are checked before readings and on
  // the source as it came, so even a table inside a comment is refused. The last row fails for its
  // open p, although its ruby is complete.
  it.each([
    ['a\0', 'rich_text_null_byte'],
    [table(`x${cell}`), 'table_text_outside_cell'],
    [table("<td colspan='2'>1</td>"), 'table_span_attributes_invalid'],
    [table('<td colspan="2" colspan="2">1</td>'), 'table_span_duplicate'],
    ['<table border="1"></table>', 'table_attributes_forbidden'],
    [table('<td>1'), 'table_unbalanced'],
    ['<table><tbody><tr><td rowspan="2">1</td></tr></tbody></table>', 'table_span_crosses_row_group'],
    [table(cell + cell, '<td colspan="3">3</td>'), 'table_non_rectangular_or_empty'],
    [table(`<td>${table(cell)}</td>`), 'table_invalid_parent_or_nested'],
    [`<table><tr>${cell}</tr><tbody><tr>${cell}</tr></tbody></table>`, 'table_mixed_row_groups'],
    [table(cell.repeat(17)), 'table_grid_limit'],
    [table(`${cell}<td rowspan="2">2</td>`, '<td colspan="2">3</td>'), 'table_span_overlap'],
    ['<table><thead></thead></table>', 'table_markup_outside_cell'],
    [table('<td></br></td>'), 'table_invalid_br'],
    [table('<td><a>1</a></td>'), 'table_unsupported_cell_markup'],
    [table('<td><b>1</i></td>'), 'table_inline_unbalanced'],
    ['<!-- <table> -->', 'table_unclosed'],
    ['<table "', 'table_malformed_tag'],
    ['<ruby lang="ja">', 'ruby_attributes_forbidden'],
    ['<ruby>漢<br>', 'ruby_block_break'],
    ['<ruby>漢<rt><b>', 'ruby_reading_markup'],
    ['<ruby><b>漢</ruby>', 'ruby_unbalanced'],
    ['<ruby>漢字<rt>kanji</rt></ruby>', 'ruby_empty_or_invalid_reading'],
    ['<ruby><rt>かんじ</rt></ruby>', 'ruby_empty_base'],
    ['<ruby><ruby>', 'ruby_nested'],
    ['<rt>かん</rt>', 'ruby_orphan_or_nested'],
    ['<ruby>漢<rt>かん</rt><rt>', 'ruby_multiple_readings'],
    ['<ruby "', 'ruby_malformed_tag'],
    ['<p><ruby>漢<rt>かん</rt></ruby>', 'ruby_unclosed'],
  ])('%j is refused as %s', (html, code) => expect(() => sanitizeExamHtml(html)).toThrow(`exam_${code}`));

  it('reads as plain text without readings, a line for each paragraph and row', () => {
    // The doubly escaped sign must come out as an entity, not as "<", which holds only while
    // ampersands are decoded last. The space and the tabs at the ends of lines are expected to
    // vanish.
    const html = `<p>A<ruby>漢<rt>かん</rt></ruby></p><p>&amp;lt;&nbsp;</p>${table(cell + cell, cell + cell)}`;
    expect(examHtmlToText(html)).toBe('A漢\n&lt;\n1\t1\n1\t1');
    expect([hasVisibleText('<p>&nbsp;\u200b\ufeff</p>'), hasVisibleText('<p>あ</p>')]).toEqual([false, true]);
  });
});

describe('a plain passage', () => {
  // Only the first 猫 is underlined, and a stem that quotes it without pointing to the passage
  // yields nothing. In the last case the letter u must be found in the text, not in the tag that
  // an earlier phrase added.
  it.each([
    ['犬だ。\r\n猫と猫。', ['文中の「猫」は何か'], '<p>犬だ。</p><p><u>猫</u>と猫。</p>'],
    ['猫。', ['「猫」は何か'], ''],
    ['Q&A<と（ア）', ['下線「Q&A」', '文中の（ア）に入る'], '<p><u>Q&amp;A</u>&lt;と<u>（ア）</u></p>'],
    ['これは u だ', ['文中「これは」と「u」'], '<p><u>これは</u> <u>u</u> だ</p>'],
  ])('%j asked about by %j is shown as %j', (text, stems, html) =>
    expect(underlinePassagePhrases('', text, stems)).toBe(html),
  );
});

describe('the stem of question 3', () => {
  // A bracketed number is removed only if a mark or a space follows it, so "（3）彼は" stays whole.
  // The label must open the stem, which keeps the 3 in "13." from matching.
  it.each([
    ['3. 彼は', '彼は'],
    ['第3题：彼は', '彼は'],
    ['（3） 彼は', '彼は'],
    ['（3）彼は', '（3）彼は'],
    ['問題3', ''],
    ['13. 彼は', '13. 彼は'],
  ])('%s is shown as %j', (stem, shown) => expect(stripQuestionNumberPrefix(stem, 3)).toBe(shown));

  // In the first case the b is left empty once "3." is gone, and is removed with it. In the last,
  // the plain text has a space where the HTML has an entity, so the comparison fails and the HTML
  // is kept whole.
  it.each([
    ['<p> <b>3.</b> <u>彼</u>は</p>', '<p><u>彼</u>は</p>'],
    ['<p>問題3</p>', ''],
    ['<p>3.&nbsp;彼は</p>', '<p>3.&nbsp;彼は</p>'],
  ])('%s keeps its mark-up as %j', (html, shown) => expect(stripQuestionNumberPrefixHtml(html, 3)).toBe(shown));
});
