/*
 * Builds from a compiled paper the rows that the server would send, runs them through the
 * functions with which the app reads them, and turns a refusal or a change into a fault at the
 * line it came from. Sections and passages come first, then the questions one by one, and last the
 * numbering of the problems where the exam has levels. Nothing is returned: the faults join the
 * findings of the compilation, whose line map must know the id of each section, set and item.
 */
import { normalizeQuestionExplanation } from '../../../app/utils/exam/explanation/questionExplanation';
import { verifyItemSourceFigures } from '../../../app/utils/exam/figures/sourceFigures';
import { jlptProblemTypes } from '../../../app/utils/exam/guide/jlptProblemTypes';
import { normalizeSessionQuestions } from '../../../app/utils/exam/questions/examQuestion';
import { validateIllustrations } from '../../../app/utils/exam/questions/illustrations';
import { sanitizeExamHtml } from '../../../app/utils/exam/richText/sanitizeExamHtml';
import { pageForSessionQuestion } from '../../../app/utils/exam/routing/answeringPages';
import { resolveLogicalSection } from '../../../app/utils/exam/routing/examSections';
import { validateSourceAnalysisSnapshot } from '../../../app/pages/exam/analysis/sourceAnalysis';
import { type ExamFamily, examTypeOf } from '../../../contract/exam/examTypes';
import { normalizeSectionKind } from '../../../contract/exam/sections';
import { type Question, questionsOf } from '../../../server/exam/bank/question';
import { illustrationsOf } from '../../../server/exam/wire/pictures';
import { explanationOf, questionRow } from '../../../server/exam/wire/questionRow';
import { sourceAnalysisFields } from '../../../server/exam/wire/snapshots';
import type { Compilation } from './compile';
import { type Fault, faultsInto } from './notation';

/** A subject that has ended is sent all there is of a question. */
const SETTING = { mode: 'subject', running: false, drawnSectionId: 0 } as const;

/** Passes what the server will send of a paper through the app's own readers, and names what they would refuse or change. */
export function checkWithReaders(compilation: Compilation): void {
  const { file, paper, lines, findings } = compilation;
  const fault = faultsInto(findings, file);
  const { family, level } = examTypeOf(paper.exam_type_id);
  for (const { id, code, name, sets } of paper.sections) {
    // The name is given along with the code because it can outweigh it: a section for language use
    // whose name also speaks of reading is routed to the reading page.
    const routed = resolveLogicalSection({ section_code: code, section_name: name }, family);
    if (routed !== code) fault(lines.get(id)!, `by its name this section would open the page for ${routed}`);
    // A passage is checked here, once for its set, and not again with each question that shares
    // it.
    for (const set of sets) for (const problem of htmlProblems([set.passage.html])) fault(lines.get(set.id)!, problem);
  }
  for (const question of questionsOf(paper)) {
    for (const problem of problemsOf(question, family)) fault(lines.get(question.item.id)!, problem);
  }
  if (level) checkProblemNumbers(compilation, level, fault);
}

/**
 * Text passes only if the sanitiser gives back exactly the same string. An empty list adds nothing
 * to the result, a string adds one problem.
 */
const htmlProblems = (fragments: string[]): string[] =>
  fragments.flatMap((html) => {
    // The sanitiser may throw instead of cleaning. Catching that for each fragment lets the
    // remaining ones be checked as well.
    try {
      return sanitizeExamHtml(html) === html ? [] : 'the app would change this text';
    } catch (error) {
      return `the app would not show this text (a reading is in kana, a table within 16 × 16): ${(error as Error).message}`;
    }
  });

function problemsOf(question: Question, family: ExamFamily): string[] {
  const { paper, set, item, no } = question;
  // The row of a question nobody has answered or marked, in a subject that has ended.
  const row = questionRow(question, { no, answer: '', marked: false, favoriteId: 0, optionListId: 0 }, SETTING);
  const read = normalizeSessionQuestions({ list: [row] }, { sourceFigureExecution: true }).list[0]!;
  const analysed = { ...row, analysis: item.analysis, ...sourceAnalysisFields(question) };
  // The session is made up, but has to be number 1 here and in the row below.
  const expected = { sessionId: '1', itemId: String(item.id), paperId: String(paper.id), questionNo: no };
  const explained = { ...row, session_id: 1, paper_id: paper.id, source: family, ...explanationOf(question, SETTING) };
  // Essays skip this reader; without a passage the check of the sentences below does not apply.
  const passage = item.kind === 'essay' ? undefined : normalizeQuestionExplanation(explained, expected).passage;

  // Each key is the message and a truthy value means that it applies. A passage without text gives
  // an empty string or undefined, and so no fault.
  const refused = {
    'no page answers this item': !pageForSessionQuestion(read, family),
    'more than six pictures and figures, or one twice': !validateIllustrations(
      illustrationsOf(paper.id, [...item.figures, ...item.pictures]),
    ),
    'its figures do not verify': item.figures.length > 0 && verifyItemSourceFigures(paper.id, read).status !== 'valid',
    'its option labels do not verify': read.original_option_label_status === 'invalid',
    'its underlined analysis does not verify':
      validateSourceAnalysisSnapshot(analysed, paper.id).sourceAnalysisStatus === 'invalid',
    'a guide page is too long or holds mark-up': read.section_guides.length !== set.guides.length,
    'the sentences do not reproduce the passage': passage?.text && passage.sentences.length === 0,
    'the model essay would not be shown': item.kind === 'essay' && !read.has_reference_example,
  };
  return [
    ...htmlProblems([item.stem, ...item.options].map(({ html }) => html)),
    ...Object.entries(refused).flatMap(([problem, applies]) => (applies ? problem : [])),
  ];
}

/** The guide of a JLPT section says what each 問題 asks, and knows that by its number alone. Listening may be left out. */
function checkProblemNumbers({ paper, lines }: Compilation, level: string, fault: Fault): void {
  for (const [logical, problems] of Object.entries(jlptProblemTypes[level]!)) {
    // The table and the paper may name a section differently; both are compared by the normalised
    // code.
    const code = normalizeSectionKind(logical);
    const section = paper.sections.find((known) => known.code === code);
    if (!section) {
      if (code !== 'listening') fault(1, `the section ${code} is missing`);
      continue;
    }
    // The number must be followed by an ideographic blank and some text. A title with a plain
    // blank there counts as "?", which matches no number.
    const numbers = section.sets.map(({ title }) => /^問題(\d+)\u3000\S/.exec(title)?.[1] ?? '?');
    // Several sets in a row may belong to one problem: 1, 1, 2 becomes 1, 2. Only neighbours are
    // merged, so 1, 2, 1 stays as it is and is reported.
    const written = numbers.filter((number, index) => number !== numbers[index - 1]).join(', ');
    // Keys that are whole numbers come in ascending order, however the table is written. Since the
    // two strings must be equal, the order of the sets counts as well.
    const wanted = Object.keys(problems).join(', ');
    if (written !== wanted)
      fault(lines.get(section.id)!, `${level} has 問題 ${wanted} here, the titles say ${written}`);
  }
}
