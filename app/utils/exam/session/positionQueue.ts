import { recordStudyBreadcrumb } from '../../diagnostics/breadcrumbs';
import { recordOf, trimmedText } from '../../records/fields';
import { positiveId } from '../../records/positiveId';
import { isPositionError } from '../examErrors';
import type { SessionId } from './answerQueue';
import { nothingPending, type Queued, type QueueDrainResult, SessionQueue, stampOf } from './sessionQueue';

/** With these the server finds the question that was meant, also when the paper was numbered anew meanwhile. */
type QuestionIdentity = { question_item_id?: number; content_revision?: string };

export type PositionPayload = { session_id: number; target_question_no: number } & QuestionIdentity;

type PendingPosition = PositionPayload & Queued;

/** `jumpQuestion` of `practiceApi`, silent. */
export type PositionSender = (payload: PositionPayload) => Promise<unknown>;

function normalizePendingPosition(input: unknown): PendingPosition | null {
  const fields = recordOf<PendingPosition>(input);
  const sessionId = positiveId(fields.session_id);
  const target = positiveId(fields.target_question_no);
  const itemId = positiveId(fields.question_item_id);
  const revision = trimmedText(fields.content_revision);
  if (!sessionId || !target) return null;
  return {
    session_id: sessionId,
    target_question_no: target,
    ...(itemId > 0 && { question_item_id: itemId }),
    ...(revision && { content_revision: revision }),
    ...stampOf(fields),
  };
}

const positions = new SessionQueue<PendingPosition>({
  keyPrefix: 'exam_position_pending_v1_',
  normalize: normalizePendingPosition,
  isVoid: isPositionError,
  confirmation: (position) => ({ confirmed_question_no: position.target_question_no }),
});

/** By session: the item behind each number, in the revision of the paper that its pages have loaded. */
const revisionMaps = new Map<number, { revision: string; byNo: Map<number, number> }>();

/** Each section's page adds its own questions. */
export function rememberQuestionRevisionMap(
  id: SessionId,
  items: readonly { question_no: number; question_item_id: number }[],
  revision: string,
): void {
  const sessionId = positiveId(id);
  const known = revisionMaps.get(sessionId);
  const map = known?.revision === revision ? known : { revision, byNo: new Map<number, number>() };
  for (const { question_no, question_item_id } of items) map.byNo.set(question_no, question_item_id);
  revisionMaps.set(sessionId, map);
}

/** 0 when no position waits. */
export const pendingTargetQuestionNo = (sessionId: SessionId): number =>
  positions.list(positiveId(sessionId))[0]?.target_question_no ?? 0;

export const drainPendingPosition = (sessionId: SessionId, send: PositionSender): Promise<QueueDrainResult> =>
  positions.drain(positiveId(sessionId), ({ version: _version, queued_at: _queuedAt, ...payload }) => send(payload));

/** Queues the question that the learner is at, in the place of an earlier one, and sends it. */
export async function queuePositionSync(
  sessionId: SessionId,
  targetNo: number,
  send: PositionSender,
  overrides?: QuestionIdentity,
): Promise<QueueDrainResult> {
  const map = revisionMaps.get(positiveId(sessionId));
  const position = normalizePendingPosition({
    session_id: sessionId,
    target_question_no: targetNo,
    ...(overrides ?? { question_item_id: map?.byNo.get(targetNo), content_revision: map?.revision }),
  });
  if (!position) return nothingPending;
  recordStudyBreadcrumb({ event: 'position_sync', session_id: position.session_id, question_no: targetNo });
  const stored = positions.enqueue(position);
  const result = await drainPendingPosition(sessionId, send);
  return stored ? result : { ...result, storage_unavailable: true };
}
