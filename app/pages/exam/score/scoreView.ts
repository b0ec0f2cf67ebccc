/*
 * Turns the server's score detail and the page address into one view for the score page, and that
 * view into the payload for the shared picture. scoreViewOf settles mode, theme and points first,
 * because status text, note and section names depend on them. It can run on an empty detail, when
 * the address and placeholders fill the gaps, and again once the answer is there. Counts are cut
 * to their possible range here, so sharePayloadOf can use the rows as they are.
 */
import { clamp, percentOf } from '../../../../contract/arithmetic';
import type { ScoredQuestion, SectionScore } from '../../../../contract/exam/results';
import type { PageQuery } from '../../../../platform/platform';
import { firstNumber } from '../../../utils/exam/questions/itemFields';
import {
  PASS_PERCENT,
  type ResultCounts,
  resultCountsOf,
  type ScoreFields,
  sharedTimesOf,
  usedMinutesOf,
} from '../../../utils/exam/results/scoreDetail';
import type { ScoreSharePayload } from '../../../utils/exam/results/scoreShare';
import { themeOfFamily } from '../../../utils/exam/results/resultUrls';
import { sectionLabel } from '../../../utils/exam/routing/examSections';
import { type FieldsOf, isAbsent, recordsOf, textIn } from '../../../utils/records/fields';
import { finiteNumber } from '../../../utils/records/numbers';
import { decodeText } from '../../../utils/text/decodeText';
import { type ScoreTheme, scoreTheme } from './scoreThemes';

export interface ScoreSectionRow {
  name: string;
  /**
   * Objective and subjective questions together; the counts of right, wrong and blank are measured
   * against `objectiveCount` instead.
   */
  count: number;
  objectiveCount: number;
  score: number | null;
  scoreTotal: number | null;
  correct: number;
  /** `null` where the server does not tell wrong from unanswered. */
  wrong: number | null;
  blank: number | null;
  /**
   * The server's accuracy, rounded, if it is a finite number; otherwise worked out from the
   * counts. It can therefore differ from the bar in the shared picture, which uses the counts
   * alone.
   */
  pct: number;
  subjective: boolean;
}

/** All that the score page shows: what its address says, and over that what the server does. */
export interface ScoreView extends ResultCounts {
  mode: 'full' | 'subject' | 'special';
  theme: ScoreTheme;
  examTitle: string;
  /**
   * Empty unless the server, or the address of a subject, gives an id above zero.
   */
  paperId: string;
  sectionCode: string;
  sectionName: string;
  /** `null` for a paper without valid points. */
  points: { score: number; full: number } | null;
  accuracy: number;
  /**
   * Worked out for a subject too, although its status text does not show it; the shared picture
   * does use it.
   */
  passed: boolean;
  statusText: string;
  gradingNote: string;
  minutes: number;
  /**
   * Rows for which no name can be found are left out.
   */
  sections: ScoreSectionRow[];
  wrongQuestions: { number: string; answer: string }[];
}

const NO_POINTS_NOTE = '试卷未设置有效分值，暂不计算得分率及合格线；正确率仅反映答对题数。';

/**
 * With `Infinity` as the limit only negative numbers are cut, to 0.
 */
const upTo = (most: number, value: unknown): number => clamp(firstNumber(value), 0, most);

/**
 * Each count is cut to what the one before it leaves over, so right, blank and wrong add up to the
 * objective questions. With 10 questions, 7 right and 5 blank, blank becomes 3 and wrong 0. The
 * order of these steps matters for that reason.
 */
function sectionRowOf(section: FieldsOf<SectionScore, 'unanswered_q'>, family: string): ScoreSectionRow {
  const objectiveCount = upTo(Infinity, section.total_q);
  const correct = upTo(objectiveCount, section.right_q);
  // The count may come under either of two names. If both are absent, wrong cannot be told from
  // blank and both stay `null`.
  const unanswered = section.blank_q ?? section.unanswered_q;
  const blank = isAbsent(unanswered) ? null : upTo(objectiveCount - correct, unanswered);
  return {
    objectiveCount,
    correct,
    blank,
    name: sectionLabel(section, family),
    count: objectiveCount + upTo(Infinity, section.subjective_q),
    score: finiteNumber(section.score),
    scoreTotal: finiteNumber(section.score_total),
    wrong: blank === null ? null : objectiveCount - correct - blank,
    pct: Math.round(finiteNumber(section.accuracy) ?? percentOf(correct, objectiveCount)),
    subjective: Number(section.is_subjective) === 1,
  };
}

function pointsOf(detail: ScoreFields): ScoreView['points'] {
  const [score, full] = [finiteNumber(detail.score), finiteNumber(detail.total_score) ?? 0];
  // A score of 0 is valid and gives points; a missing score, a full score of 0 or a score above
  // the full one gives `null`.
  return score !== null && full > 0 && score >= 0 && score <= full ? { score, full } : null;
}

/**
 * The order decides: a purely subjective paper has no points either, and must be caught before the
 * test for missing points.
 */
function statusTextOf(view: Pick<ScoreView, 'subjectiveOnly' | 'mode' | 'points' | 'passed'>): string {
  if (view.subjectiveOnly) return '请自行评判';
  if (view.mode === 'subject') return '已完成';
  if (!view.points) return '暂不判定合格';
  return view.passed ? '合格！' : '不合格';
}

/** `detail` is empty until the server has answered. */
export function scoreViewOf(query: PageQuery, detail: ScoreFields): ScoreView {
  // Source, section and paper id are read from the address only if the address itself says
  // `subject`; otherwise this empty object hides them.
  const subject: PageQuery = query['mode'] === 'subject' ? query : {};
  // The server's mode goes before that of the address. `special` is known from the address alone,
  // and gives way when the server says `subject`.
  const isSubject = (textIn(detail, 'mode') || query['mode']) === 'subject';
  const otherMode = query['mode'] === 'special' ? 'special' : 'full';
  const mode = isSubject ? 'subject' : otherMode;
  // The server's category wins, then the theme named in the address, then the source of a subject.
  // If none gives a name, scoreTheme falls back to green.
  const theme = scoreTheme(
    themeOfFamily(textIn(detail, 'category')) || query['theme'] || themeOfFamily(decodeText(subject['source'])),
  );
  const sectionCode = textIn(detail, 'section_code') || decodeText(subject['section_code']);
  const sectionName = textIn(detail, 'section_name') || decodeText(subject['section_name']);
  const placeholder = query['theme'] === 'red' ? 'JLPT真题' : '2024年高考日语真题卷';

  const counts = resultCountsOf(detail);
  const points = counts.subjectiveOnly ? null : pointsOf(detail);
  const accuracy = firstNumber(detail.accuracy);
  // A drill is judged by accuracy, other modes by points. Multiplying both sides avoids a rounded
  // quotient at the line: with a pass mark of 60 percent, 108 of 180 compares 10800 with 10800 and
  // passes.
  const passed =
    mode === 'special' ? accuracy >= PASS_PERCENT : points !== null && points.score * 100 >= points.full * PASS_PERCENT;
  // An empty detail means that the answer is still to come, so the note about missing points waits
  // for it.
  const lacksPoints = Object.keys(detail).length > 0 && !points && !counts.subjectiveOnly && mode !== 'special';

  return {
    ...counts,
    mode,
    theme,
    sectionCode,
    points,
    accuracy,
    passed,
    examTitle: textIn(detail, 'paper_title') || decodeText(query['title']) || placeholder,
    paperId: String([detail.paper_id, subject['paper_id']].map(Number).find((id) => id > 0) ?? ''),
    sectionName: sectionLabel({ section_name: sectionName, section_code: sectionCode }, theme.family),
    statusText: statusTextOf({ ...counts, mode, points, passed }),
    gradingNote: `${textIn(detail, 'grading_note')} ${lacksPoints ? NO_POINTS_NOTE : ''}`.trim(),
    minutes: usedMinutesOf(detail),
    sections: recordsOf<SectionScore>(detail.section_scores)
      .map((section) => sectionRowOf(section, theme.family))
      .filter(({ name }) => name),
    wrongQuestions: recordsOf<ScoredQuestion>(detail.wrong_questions).map((row) => ({
      number: textIn(row, 'question_no'),
      answer: textIn(row, 'correct_answer'),
    })),
  };
}

/** The JLPT knows whole points only. */
export function displayScore({ theme }: ScoreView, value: number | null | undefined): string {
  // Tests for absence, not for falsity, so that a score of 0 is shown as 0.
  if (isAbsent(value)) return '—';
  return String(theme.family === 'jlpt' ? Math.round(value) : value);
}

function passLabelOf({ mode, points, passed, statusText }: ScoreView): string {
  if (mode === 'subject') return '科目练习完成';
  if (mode === 'special') return passed ? '表现优秀' : '继续加油';
  if (!points) return statusText;
  return passed ? '合格' : '不合格';
}

export function sharePayloadOf(view: ScoreView, detail: ScoreFields): ScoreSharePayload {
  // The mode decides what stands as the score: a drill shares its right answers out of the total,
  // the others their points. `fullScore` is 0 outside a full paper or without points.
  const { mode, points } = view;
  return {
    title: view.examTitle,
    // The picture cuts a long line at its end, where only the paper stands.
    ...(mode === 'subject' && { shareLine: `${view.sectionName}科目练习 · ${view.examTitle}` }),
    ...(mode === 'special'
      ? { scoreText: String(view.correct), scoreSuffix: `/ ${view.total} 题` }
      : { scoreText: displayScore(view, points?.score), scoreSuffix: points ? `/ ${points.full}` : '' }),
    passed: view.passed,
    // The page itself says "已完成" of a subject, and calls nothing failed that has no points.
    unjudged: !view.passed && mode !== 'special' && (mode === 'subject' || !points),
    passLabel: passLabelOf(view),
    primary: view.theme.primary,
    fullScore: mode === 'full' ? (points?.full ?? 0) : 0,
    ...sharedTimesOf(detail),
    ...(mode === 'subject' && { usedText: '' }),
    // A section that nobody has judged is not shared as 0 %.
    bars: view.sections
      .filter(({ subjective }) => !subjective)
      .map(({ name, correct: right, objectiveCount: total }) => ({
        name,
        percent: percentOf(right, total),
        right,
        total,
      })),
  };
}
