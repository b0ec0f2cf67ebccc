import type { ExamQuestion } from '../questions/examQuestion';
import type { ListeningSegment } from '../questions/listeningAudio';
import { normalizeListeningUnit } from '../questions/listeningUnit';

const LONGEST_LEGACY_TRACK_MS = 600_000;

const speakerLabels: ReadonlyMap<string, string> = new Map([
  ['female', '女'],
  ['male', '男'],
]);

/** The sentences of a question inside its unit. None, unless all of them are approved and lie within it. */
export function unitAudioSegments(question: ExamQuestion | null, questionNo = 0): ListeningSegment[] {
  const unit = normalizeListeningUnit(question, questionNo);
  if (!question || !unit) return [];
  // `normalizeAudioSegments` has seen to it that they are whole, and in their order.
  const { audio_review_status: review, audio_timeline_status: timeline, audio_segments: rows } = question;
  const fits = rows.every(({ start_ms, end_ms }) => start_ms >= unit.startMs && end_ms <= unit.endMs);
  if (review !== 'approved' || timeline !== 'approved' || !fits) return [];
  return rows.map((row) => ({ ...row, speaker: speakerLabels.get(row.speaker.toLowerCase()) ?? row.speaker }));
}

/** Gives a question that has only a file of its own a unit over that whole file. Any other is returned as it is. */
export function adaptLegacyListeningUnit(question: ExamQuestion, questionNo = 0): ExamQuestion {
  const { question_item_id: itemId, audio_attachment_id: attachmentId, audio_binding_level: binding } = question;
  const number = questionNo || question.question_no;
  const url = question.audio_url.trim();
  const durationMs = question.audio_duration_sec * 1000;
  const isCount = (value: number): boolean => Number.isSafeInteger(value) && value > 0;
  const hasOwnFile = question.audio_review_status === 'approved' && binding === 'item' && url !== '';
  const isWhole = [number, itemId, attachmentId, durationMs].every(isCount) && durationMs <= LONGEST_LEGACY_TRACK_MS;
  if (question.listening_unit || !hasOwnFile || !isWhole) return question;

  const hasTimeline = question.audio_timeline_status === 'approved' && isCount(question.audio_timeline_version);
  return {
    ...question,
    audio_timeline_status: hasTimeline ? 'approved' : 'unavailable',
    audio_segments: hasTimeline ? question.audio_segments : [],
    listening_unit: {
      id: `legacy-item:${attachmentId}:${itemId}:${number}`,
      status: 'ready',
      question_nos: [number],
      item_ids: [itemId],
      audio_attachment_id: attachmentId,
      audio_binding_level: binding,
      audio_url: url,
      start_ms: 0,
      end_ms: durationMs,
    },
  };
}
