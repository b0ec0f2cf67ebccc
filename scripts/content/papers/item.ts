/*
 * Compiles one item: its stem, options, answers and analysis. The section and the field "accept"
 * decide its kind, and the kind decides the rest: which fields must be there, where the answer
 * comes from and whether options are allowed. Faults are reported and the item is still returned,
 * so that one run can show several.
 */
import { isSubjective, type ItemKind, type PaperItem, type PaperOption } from '../../../contract/exam/paper';
import type { SectionCode } from '../../../contract/exam/sections';
import { analysisOf, textOf, withBracketedReadings } from './marks';
import { checkMarks } from './material';
import { columnsOf, type Fault, fieldOf, type SourceItem } from './notation';

/**
 * An option gets the letter of its place, so the length of this text is also the most options an
 * item can have.
 */
const KEYS = 'ABCD';

/** The pages cut such a beginning off when it happens to be the number of the question, as it may in a drill. */
const QUESTION_NUMBER = /^[(（]?(?:(?:第|問題|问题)\s*)?\d+\s*[题題問]?[)）]?(?:[\s.．、:：]|$)/;

type ItemContent = Omit<PaperItem, 'id' | 'points' | 'pictures' | 'figures'>;

export function compileItem(source: SourceItem, section: SectionCode, fault: Fault): ItemContent {
  const kind = kindOf(source, section);
  const written = (name: string): string => withBracketedReadings(fieldOf(source, name)?.text ?? '');
  const [marked = '', chinese = ''] = columnsOf(source.text);
  const stem = { ...textOf(marked), zh_text: chinese };
  const analysis = analysisOf(source.analysis?.text ?? '');
  const heard = fieldOf(source, 'heard') !== undefined;

  checkMarks({ line: source.line, text: marked }, fault);
  if (source.analysis) checkMarks(source.analysis, fault);
  if (stem.text === '') fault(source.line, 'the stem is missing');
  if (QUESTION_NUMBER.test(stem.text)) fault(source.line, 'the stem begins like a question number');
  if (kind !== 'choice' && source.options.length > 0) fault(source.line, `a ${kind} has no options`);
  if (kind === 'gap' && section !== 'cloze') fault(source.line, 'only the page of a cloze section takes typed answers');
  if (isSubjective({ kind })) {
    for (const name of ['model', 'scoring']) if (!written(name)) fault(source.line, `"${name}" is missing`);
  } else {
    if (!chinese) fault(source.line, 'the Chinese translation of the stem is missing');
    if (!analysis.text) fault(source.line, 'the analysis is missing');
  }

  return {
    name: source.name,
    kind,
    stem,
    options: kind === 'choice' ? optionsOf(source, heard, fault) : [],
    heard,
    answers: isSubjective({ kind }) ? [written('model')] : answersOf(source, kind, fault),
    analysis: analysis.text,
    analysis_underlines: analysis.underlines,
    keywords: written('keywords'),
    approach: written('scoring') || written('approach'),
  };
}

function kindOf(source: SourceItem, section: SectionCode): ItemKind {
  if (section === 'writing') return 'essay';
  if (section === 'translation') return 'translation';
  // The mere presence of "accept" makes a gap, even when it is empty; answersOf then refuses the
  // empty text.
  return fieldOf(source, 'accept') ? 'gap' : 'choice';
}

function optionsOf({ line, options }: SourceItem, heard: boolean, fault: Fault): PaperOption[] {
  if (options.length < 3 || options.length > KEYS.length) fault(line, `${options.length} options, not three or four`);
  const seen = new Set<string>();
  return options.map((option, index) => {
    const columns = columnsOf(option.text);
    const shown = textOf(columns[0] ?? '');
    // The second column of a heard option is its Chinese translation, which choiceLine reads, so
    // the remark moves to the third.
    const remark = withBracketedReadings(columns[heard ? 2 : 1] ?? '');
    checkMarks({ line: option.line, text: columns[0] ?? '' }, fault);
    if (shown.text === '') fault(option.line, 'the option is empty');
    if (!remark) fault(option.line, 'the remark on the option is missing');
    // Readings and underlines are already gone from this text and spaces do not count, so options
    // that differ in these alone are equal.
    const comparable = shown.text.replace(/\s/g, '');
    if (seen.has(comparable)) fault(option.line, 'two options are equal');
    seen.add(comparable);
    return { key: KEYS.charAt(index), ...shown, remark };
  });
}

function answersOf(source: SourceItem, kind: ItemKind, fault: Fault): string[] {
  if (kind === 'gap') {
    // "a; b" accepts "a" and "b"; a semicolon at the end leaves an empty text, which is refused.
    const accepted = (fieldOf(source, 'accept')?.text ?? '').split(/[;；]/).map((text) => text.trim());
    if (accepted.includes('')) fault(source.line, 'an accepted text is empty');
    return accepted;
  }
  // The letter comes from the place among the options: a "+" on the third gives C. With no key or
  // several, the list is returned as it is, beside the fault.
  const keys = source.options.flatMap(({ isKey }, index) => (isKey ? KEYS.charAt(index) : []));
  if (keys.length !== 1) fault(source.line, `the key is one option, marked "+"; here are ${keys.length}`);
  return keys;
}
