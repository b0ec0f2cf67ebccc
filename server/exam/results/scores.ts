/*
 * Builds the detailed result of an ended session: overall counts and points, a score for each
 * section, a note on what the score leaves out, and the questions with their verdicts.
 * `Scores.detail` takes the stored result for the totals and the session's entries for the
 * questions, then adds what the learner has starred or collected. The functions above it only
 * shape data; lookups are made in `detail`. Questions that cannot be judged automatically are kept
 * apart throughout, with null instead of a verdict.
 */
import { examTypeOf } from '../../../contract/exam/examTypes';
import { labelsOfSection } from '../../../contract/exam/labels';
import { isSubjective } from '../../../contract/exam/paper';
import type { ScoreCounts, ScoreDetail, ScoredQuestion, SectionScore } from '../../../contract/exam/results';
import { Refusal } from '../../http/refusal';
import type { ErrorBook } from '../errorBook/errorBook';
import type { QuestionFavorites } from '../questionFavorites';
import { judgedCount, percent, type SectionTally, type SessionResult, type Tally } from '../sessions/scoring';
import { type Entry, isRunning, type Session, type SessionStore, storedResult } from '../sessions/sessionStore';
import { secondsOf } from '../times';
import { illustrationsOf } from '../wire/pictures';
import { correctAnswerOf, flag, hasSnapshots, questionTypes } from '../wire/questionRow';
import { optionLabelFields, sourceAnalysisFields } from '../wire/snapshots';

/**
 * `total_q` leaves subjective questions out: a paper of 5 judged and 3 subjective ones with 3
 * right has a total of 5 and an accuracy of 60.
 */
const countsOf = (tally: Tally): ScoreCounts => ({
  total_q: judgedCount(tally),
  right_q: tally.right,
  blank_q: tally.blank,
  subjective_q: tally.subjective,
  accuracy: percent(tally.right, judgedCount(tally)),
});

function sectionScoreOf(section: SectionTally): SectionScore {
  // One judged question is enough for a section to have a score. Without any, null keeps it from
  // looking like a score of zero.
  const isJudged = judgedCount(section) > 0;
  return {
    section_code: section.code,
    section_name: section.name,
    is_subjective: flag(!isJudged),
    score: isJudged ? section.score : null,
    score_total: isJudged ? section.fullScore : null,
    ...countsOf(section),
  };
}

/** Says what the score is not. */
function gradingNoteOf({ mode, exam_type_id }: Session, result: SessionResult): string {
  // A drill is scored by questions, so its note names the unjudged sections without their points.
  const isDrill = mode === 'special';
  const unjudged = result.sections
    .filter(({ subjective }) => subjective > 0)
    .map(({ code, subjectivePoints }) => labelsOfSection[code].module + (isDrill ? '' : `（${subjectivePoints} 分）`));
  if (unjudged.length > 0) {
    // With nothing judged there is no score to explain, and this half of the note is dropped.
    const rest = judgedCount(result) > 0 ? `；得分与合格线按客观题 ${result.fullScore} 分计算` : '';
    return `${unjudged.join('、')}未计入成绩，请对照参考答案自评${rest}。`;
  }
  // Reached only when no section has unjudged questions; the two notes are never combined.
  const isJlptPaper = !isDrill && examTypeOf(exam_type_id).family === 'jlpt';
  return isJlptPaper ? '分值与 60% 合格线由 Varnelo 自定，并非 JLPT 官方的尺度得分。' : '';
}

/** Beside keywords or an approach the analysis page shows an analysis only when it has underlines: any other goes with the approach. */
function approachOf({ question: { item } }: Entry, session: Session): string {
  const isUnderlined = hasSnapshots(session) && item.analysis_underlines.length > 0;
  const wouldBeHidden = !isUnderlined && (item.keywords || item.approach);
  return [wouldBeHidden && item.analysis, item.approach].filter(Boolean).join('\n');
}

/**
 * A `favoriteId` of 0 means not starred and serves as both flag and id. An option is marked as the
 * learner's by the trimmed answer, while `user_answer` keeps the text as stored. The snapshot
 * fields are spread last, and a session without snapshots adds none of them.
 */
function scoredQuestionOf(
  entry: Entry,
  session: Session,
  kept: { collected: boolean; favoriteId: number },
): ScoredQuestion {
  const { question, answer, verdict } = entry;
  const { paper, section, set, item } = question;
  return {
    answer_id: entry.answerId,
    question_item_id: item.id,
    question_no: entry.no,
    section_id: section.id,
    set_id: set.id,
    section_code: section.code,
    ...questionTypes[item.kind],
    is_listening: flag(section.code === 'listening'),
    is_subjective: flag(isSubjective(item)),
    is_right: verdict === 'unjudged' ? null : flag(verdict === 'right'),
    is_collected: flag(kept.collected),
    is_practice_favorited: flag(kept.favoriteId),
    practice_favorite_id: kept.favoriteId,
    prompt: item.stem.text,
    prompt_html: item.stem.html,
    illustrations: illustrationsOf(paper.id, [...item.figures, ...item.pictures]),
    options: item.options.map(({ remark, ...option }) => ({
      ...option,
      explanation: remark,
      is_correct: flag(item.answers.includes(option.key)),
      is_mine: flag(answer.trim() === option.key),
    })),
    user_answer: answer,
    correct_answer: correctAnswerOf(question),
    analysis: item.analysis,
    keywords: item.keywords,
    solution_approach: approachOf(entry, session),
    has_video: 0,
    ...(hasSnapshots(session) && { ...optionLabelFields(question), ...sourceAnalysisFields(question) }),
  };
}

/** The result of an ended session, question by question. */
export class Scores {
  constructor(
    private readonly store: SessionStore,
    private readonly favorites: QuestionFavorites,
    private readonly errorBook: ErrorBook,
  ) {}

  detail(session: Session, withAll: boolean): ScoreDetail {
    // Must come first: the stored result and the end time used below exist only once the session
    // has ended.
    if (isRunning(session)) throw new Refusal('session_not_finished');
    const result = storedResult(session);
    const { family, level } = examTypeOf(session.exam_type_id);
    // Both lookups cover the whole session at once, so the loop over the questions needs no query
    // of its own for them.
    const [favoriteIds, collected] = [this.favorites.idsByItem(session), this.errorBook.itemsAmong(session)];
    const questions = this.store.entries(session).map((entry) => {
      const { id } = entry.question.item;
      return scoredQuestionOf(entry, session, { collected: collected.has(id), favoriteId: favoriteIds.get(id) ?? 0 });
    });
    // `wrong_count` includes blanks, and `wrong_questions` takes them in as well; unjudged
    // questions have null there and drop out. `section_name` is empty when no section matches the
    // session's code. `all_questions` is absent, not empty, unless asked for.
    return {
      session_id: session.id,
      mode: session.mode,
      category: family,
      source: family,
      exam_type_id: session.exam_type_id,
      level,
      paper_id: session.paper_id,
      paper_title: session.title,
      section_code: session.section_code,
      section_name: result.sections.find(({ code }) => code === session.section_code)?.name ?? '',
      ...countsOf(result),
      score: result.score,
      total_score: result.fullScore,
      wrong_count: result.wrong + result.blank,
      used_sec: result.usedSec,
      finished_at: secondsOf(session.ended_at!),
      grading_note: gradingNoteOf(session, result),
      section_scores: result.sections.map(sectionScoreOf),
      wrong_questions: questions.filter(({ is_right }) => is_right === 0),
      ...(withAll && { all_questions: questions }),
    };
  }
}
