import type { Recording, SetMaterial, Speaker } from '../../../contract/exam/paper';
import type { QuestionAudio } from '../../../contract/exam/session';
import type { Question } from '../bank/question';
import type { Setting } from './questionRow';

const speakerNames = { narrator: '旁白', woman: 'female', man: 'male' } as const satisfies Record<Speaker, string>;

/** It ends in ".mp3", by which the iOS player goes, and changes with the sound. */
export const recordingPath = ({ sha256 }: Recording): string => `/uploads/exam/recordings/${sha256.slice(0, 32)}.mp3`;

const segmentsOf = ({ script }: SetMaterial, { timeline }: Recording): QuestionAudio['audio_segments'] =>
  script.map(({ speaker, line_type, jp_text, zh_text }, index) => {
    const { start_ms, end_ms } = timeline[index]!;
    return { seq: index + 1, speaker: speakerNames[speaker], line_type, jp_text, zh_text, start_ms, end_ms };
  });

/**
 * The recording of a question in both forms: as a file for the exam that plays it once, and as a unit for the players that can be wound.
 * `session` holds the questions under their numbers in this session.
 */
export function audioFields(
  { set }: Question,
  session: readonly { no: number; question: Question }[],
  { mode, running }: Setting,
  origin: string,
): QuestionAudio | undefined {
  const { recording } = set;
  if (!recording) return undefined;
  const members = session.filter(({ question }) => question.set.id === set.id);
  const isShared = members.length > 1;
  const file = {
    audio_url: origin + recordingPath(recording),
    audio_attachment_id: recording.id,
    audio_binding_level: isShared ? 'set' : 'item',
  } as const;
  const group = {
    id: `recording:${recording.id}:${recording.sha256.slice(0, 8)}`,
    status: 'ready',
    question_nos: members.map(({ no }) => no),
    item_ids: members.map(({ question }) => question.item.id),
  } as const;
  return {
    audio_duration_sec: recording.duration_ms / 1000,
    ...file,
    audio_identity: group.id,
    audio_review_status: 'approved',
    audio_timeline_status: 'approved',
    audio_timeline_version: 1,
    listening_unit: { start_ms: 0, end_ms: recording.duration_ms, ...group, ...file },
    ...(isShared && { listening_group: group }),
    // The transcript gives the answer away.
    ...(!(mode === 'full' && running) && { audio_segments: segmentsOf(set, recording) }),
  };
}
