/*
 * Puts remade questions into a running exercise while its page stays open. Nothing on the exercise
 * changes until the session has been read and the checks after that read have passed. Then
 * unconfirmed choices are stored, the old bundle is dropped and the new state is applied. A state
 * that brings a bundle also gets a new outbox for local judging.
 */
import { platform } from '../../../../../platform/current';
import { workbookApi } from '../../../../api/workbookApi';
import { textIn } from '../../../../utils/records/fields';
import { sameIds } from '../../../../utils/learning/entryIds';
import { learningKeys, writeRecord } from '../../../../utils/learning/storageKeys';
import type { Exercise } from '../exercise';
import { questionIdOf } from '../../../../utils/learning/questions/question';
import { readQueue } from '../validateQueue';
import { readSession, sessionIdIn, SILENT, unwrapData } from '../requests';
import { installClassicAnswerOutbox } from './localJudging';
import { adoptClassicFeedbackBundle, applySession, bundleIn } from './session';
import { resetWrongWordCard } from './wrongCard';

/**
 * Each of these is work that still counts on the present questions, so a swap has to wait for it.
 * An exercise without an outbox counts as having nothing to send.
 */
export const canRefreshLiveLearningContent = (exercise: Exercise): boolean =>
  exercise.canPersistCurrentGeneration() &&
  !(
    exercise.loading ||
    exercise.submitting ||
    exercise.bundleActivating ||
    exercise.exiting ||
    exercise.outbox?.active
  );

/**
 * Fetches only the revision mark, which is the same field that `applySession` keeps in
 * `host.liveLearningRevision`.
 */
export async function readLiveLearningRevision({ sessionId }: Exercise): Promise<string> {
  const answer = await workbookApi.classicPracticeContentRevision({ session_id: sessionId }, SILENT);
  return textIn(unwrapData(answer), 'content_revision');
}

/** Takes in questions that were made anew. `false` when the learner has done something meanwhile: the next check tries again. */
export async function refreshLiveLearningContent(exercise: Exercise, isCurrent: () => boolean): Promise<boolean> {
  // Held to compare by reference after the read: a locally judged answer puts a new object into
  // `localFeedback`, so even one tap meanwhile is noticed.
  const { questions, localFeedback, wordResults, sessionId } = exercise;
  const state = await readSession(sessionId);
  const isUntouched =
    exercise.questions === questions &&
    exercise.localFeedback === localFeedback &&
    exercise.wordResults === wordResults;
  if (!isCurrent() || !isUntouched || !canRefreshLiveLearningContent(exercise)) return false;
  if (!Array.isArray(state.questions) || sessionIdIn(state) !== sessionId) return false;

  const fresh = readQueue(state, exercise.context).questions;
  const hasBundle = Boolean(state.client_bundle);
  const freshIds = fresh.map(({ id }) => id);
  // The bundle must validate and name the session's questions, or the phone would judge by keys of
  // other ones.
  if (hasBundle && !sameIds(bundleIn(exercise, state)?.bundle.questions.map(questionIdOf), freshIds)) return false;
  // Has to come before `applySession`, which overwrites both the questions and the revision that
  // the draft records.
  const hadUnconfirmed = keepDraft(exercise);

  // The server takes answers in order: one that is dropped here must be given again before any later one.
  const shown = freshIds.indexOf(exercise.currentQuestion.id);
  // With the shown question at index 3, the learner stays there only if 0 to 2 are answered. If it
  // is gone, `shown` is -1 and no id matches, so `applySession` picks the place.
  const isReachable = fresh.slice(0, Math.max(0, shown)).every(({ answered }) => answered);
  exercise.host.liveLearningApplying = true;
  exercise.wrongCardCache = null;
  exercise.dropBundle();
  exercise.previewDigest = '';
  exercise.loadError = '';
  exercise.clearSubmitError();
  resetWrongWordCard(exercise);
  applySession(exercise, state, exercise.readResume(), ({ id }) => isReachable && id === freshIds[shown]);
  // Keys are given to the questions just applied, and `send` refuses to work without an activated
  // session, so both steps follow `applySession`.
  if (hasBundle) {
    adoptClassicFeedbackBundle(exercise, state);
    exercise.activatedSessionId = sessionId;
    installClassicAnswerOutbox(exercise);
  }
  if (hadUnconfirmed) platform.ui.toast({ title: '学习内容已更新，未确认选择已保留，请重新作答' });
  return true;
}

/** Stores what the learner has chosen and the server has not confirmed; answers whether there was any. */
function keepDraft({ outbox, questions, localFeedback, host, storageAccountId, sessionId }: Exercise): boolean {
  // One choice may be in more than one list: a locally judged answer still in the outbox is also
  // in `localFeedback`. The sum therefore only tells whether there is anything to keep.
  const pending = outbox?.snapshot() ?? [];
  const drafts = questions
    .filter(({ answered, selectedKey }) => !answered && selectedKey)
    .map((one) => ({ question_id: one.id, question_key: one.questionKey, selected_key: one.selectedKey }));
  const selections = Object.entries(localFeedback).map(([key, { selectedKey }]) => ({
    question_key: key,
    selected_key: selectedKey,
  }));
  if (pending.length + drafts.length + selections.length === 0) return false;
  const draft = { saved_at: Date.now(), pending, drafts, selections, previous_revision: host.liveLearningRevision };
  writeRecord(platform.storage, learningKeys.contentDraft(storageAccountId, sessionId), draft);
  return true;
}
