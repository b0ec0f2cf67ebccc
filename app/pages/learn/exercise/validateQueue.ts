/*
 * Turns a session's answer into a queue of questions, skipped words and unavailable question
 * types, and accepts it only if it fits the request. `readQueue` normalizes the three lists and
 * passes them to `validateQueue`, which checks the scope, then the left-out items, then each
 * question in turn, and last the pairs for each word. The first broken rule throws, so later
 * checks can rely on the earlier ones. The checks change neither the queue nor the request.
 */
import type { ExerciseScope, SessionRecord } from '../../../../contract/vocabulary/exercise';
import { type FieldsOf, numberIn, textIn } from '../../../utils/records/fields';
import { hasRepeats, parseEntryIds, sameIds } from '../../../utils/learning/entryIds';
import type { ClassicExerciseContext } from '../../../utils/learning/groups/handOver';
import {
  type ClassicExerciseQuestion,
  FIRST_MAKEUP_ATTEMPT,
  normalizeQuestions,
} from '../../../utils/learning/questions/question';
import { classicScopeSkipReasons, isQuestionType } from '../../../utils/learning/questions/vocabulary';
import {
  type ClassicSkippedItem,
  type ClassicUnavailableItem,
  normalizeSkipped,
  normalizeUnavailable,
  wordsOf,
} from './wordRecords';

/** With the names that older servers have for some fields. */
export type ScopeFields = FieldsOf<
  ExerciseScope | Pick<SessionRecord, 'generated_entry_ids' | 'client_token'>,
  'entryIds' | 'generatedEntryIds' | 'workbookId' | 'chapterId' | 'clientToken'
>;

type QueueFields = ScopeFields & FieldsOf<Pick<SessionRecord, 'questions' | 'skipped' | 'unavailable'>, 'list'>;

/**
 * `skipped` concerns whole words, which then may have no question at all; `unavailable` concerns
 * one type of question, and its word still needs a full pair.
 */
export interface Queue {
  questions: ClassicExerciseQuestion[];
  skipped: ClassicSkippedItem[];
  unavailable: ClassicUnavailableItem[];
}

/** What the page has asked for. */
type Expected = Pick<ClassicExerciseContext, 'workbook_id' | 'entry_ids' | 'source' | 'chapter_id' | 'client_token'>;

/** So many questions on other words must pass between a word's meaning and its reverse, or the one answers the other. */
const MEANING_PAIR_DISTANCE = 5;

function must(holds: boolean, text: string): void {
  if (!holds) throw new Error(text);
}

export const entryIdsIn = (scope: ScopeFields): number[] => parseEntryIds(scope.entry_ids ?? scope.entryIds);

/** `undefined` where the scope says nothing of them. */
export function generatedIdsIn({ generated_entry_ids: ids, generatedEntryIds: older }: ScopeFields) {
  return ids === undefined && older === undefined ? undefined : parseEntryIds(ids ?? older);
}

/** The queue of a session's answer, checked against that answer's own scope. */
export function readQueue(session: QueueFields, expected: Expected): Queue {
  const queue = {
    questions: normalizeQuestions(session.questions ?? session.list),
    skipped: normalizeSkipped(session.skipped),
    unavailable: normalizeUnavailable(session.unavailable),
  };
  validateQueue(queue, session, expected);
  return queue;
}

/** Fails with a sentence for the learner unless the queue is whole, and is the one that was asked for. Nothing is repaired. */
export function validateQueue(queue: Queue, scope: ScopeFields, expected: Expected): void {
  const skippedIds = queue.skipped.map(({ entryId }) => entryId);
  // The words that must have questions. With 1, 2 and 3 requested and 2 skipped, these are 1 and
  // 3.
  const askedIds = expected.entry_ids.filter((id) => !skippedIds.includes(id));
  validateScope(scope, queue.skipped, askedIds, expected);

  const isOfRound = ({ entryId }: { entryId: number }): boolean => expected.entry_ids.includes(entryId);
  must(queue.skipped.every(isOfRound), '服务端跳过了本轮范围外的词条');
  must(!hasRepeats(skippedIds), '服务端返回了重复的跳过词条');
  for (const item of queue.unavailable) {
    must(isOfRound(item), '服务端返回了本轮范围外的题型诊断');
    must(!item.questionType || isQuestionType(item.questionType), '服务端返回了未知题型诊断');
  }
  // An empty queue passes only if words were requested and all of them were skipped.
  must(queue.questions.length > 0 || (expected.entry_ids.length > 0 && askedIds.length === 0), '服务端没有返回练习题');

  const seen = new Set<number>();
  queue.questions.forEach((question, position) => {
    must(Boolean(question.id && question.entryId), '题目缺少词条或题目编号');
    must(isOfRound(question), '服务端返回了本轮范围外的题目');
    must(!skippedIds.includes(question.entryId), '已跳过词条不应再返回题目');
    must(!seen.has(question.id), '题目编号重复，请重新生成');
    // Numbers run from 1 without gaps, makeup questions included. `validatePairs` relies on this
    // when it uses them as positions for slicing.
    must(question.questionNo === position + 1, '题目顺序编号异常，请重新生成');
    must(!question.inputMode || question.inputMode === 'choice', '本轮题目暂不支持文本作答，请重新加载');
    must(!question.isMakeup || question.attemptNo >= FIRST_MAKEUP_ATTEMPT, '补题尝试序号无效，请重新加载');
    seen.add(question.id);
  });
  validatePairs(queue.questions, askedIds);
}

function validateScope(
  scope: ScopeFields,
  skipped: ClassicSkippedItem[],
  askedIds: number[],
  expected: Expected,
): void {
  // Skipped words fall into two kinds. Those flagged, or with a listed reason code, have left the
  // session's scope; the others stay in it but have no questions. If 1, 2 and 3 are requested, 2
  // is skipped with the flag and 3 without either sign, the session must cover 1 and 3, and the
  // generated ids only 1.
  const goneIds = skipped
    .filter(
      ({ affectsSessionScope, reasonCode }) => affectsSessionScope || classicScopeSkipReasons.includes(reasonCode),
    )
    .map(({ entryId }) => entryId);
  const sessionIds = expected.entry_ids.filter((id) => !goneIds.includes(id));
  must(sameIds(entryIdsIn(scope), sessionIds), '练习会话范围与所选单词不一致');
  // A scope that says nothing of generated ids is compared with `askedIds` itself, so it passes.
  must(sameIds(generatedIdsIn(scope) ?? askedIds, askedIds), '练习出题范围与所选单词不一致');

  const book = numberIn(scope, 'workbook_id', 'workbookId');
  const source = textIn(scope, 'source');
  const token = textIn(scope, 'client_token', 'clientToken');
  // Book, source and token are compared only where the scope gives them. The chapter is compared
  // in every case, and an expected chapter that is empty or not a number counts as 0.
  must(!book || book === Number(expected.workbook_id), '练习会话不属于当前词本');
  must(!source || source === (expected.source || 'classic'), '练习会话来源与当前范围不一致');
  must(
    numberIn(scope, 'chapter_id', 'chapterId') === (Number(expected.chapter_id) || 0),
    '练习会话章节与当前范围不一致',
  );
  must(!token || token === expected.client_token, '练习会话标识不一致');
}

function validatePairs(questions: ClassicExerciseQuestion[], askedIds: number[]): void {
  // Makeup questions come on top of a word's two regular ones, so counting them would make a
  // complete pair look wrong.
  const regular = questions.filter(({ isMakeup }) => !isMakeup);
  const pairs = askedIds.map((id) => regular.filter(({ entryId }) => entryId === id));
  for (const pair of pairs) must(pair.length === 2, '题目队列不完整，请重新生成');
  // Sorted, so that the two meaning types give the same joined text whichever was placed first.
  const typesOf = (pair: ClassicExerciseQuestion[]): string[] => pair.map(({ questionType }) => questionType).sort();
  for (const pair of pairs)
    must(!hasRepeats(typesOf(pair)) || pair.every((one) => one.singleTypePair), '每个单词必须包含两道不同题型');
  must(questions.length >= askedIds.length * 2, '题目数量异常，请重新加载');
  must(sameIds(wordsOf(regular), askedIds), '题目顺序与所选单词不一致');

  for (const pair of pairs) {
    // The distance is required only of pairs made up of the two meaning types, and only if both
    // questions have generator version 3 or above.
    if (typesOf(pair).join() !== 'ja_zh,zh_ja' || pair.some(({ generatorVersion }) => generatorVersion < 3)) continue;
    const [first, second] = pair as [ClassicExerciseQuestion, ClassicExerciseQuestion];
    // As numbers start at 1, `first.questionNo` is the index just after the first question, and
    // the second one is excluded. For numbers 2 and 8 this takes 3 to 7, five questions, which is
    // enough if all are on other words; for 2 and 7 it takes four and fails. Makeup questions on
    // other words count too.
    const between = questions.slice(first.questionNo, second.questionNo - 1);
    const foreign = between.filter(({ entryId }) => entryId !== first.entryId);
    must(foreign.length >= MEANING_PAIR_DISTANCE, '词义题间隔不足，请重新生成');
  }
}
