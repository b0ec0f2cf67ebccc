/*
 * Tells listening questions from others and reads their sound fields. `isListeningQuestion` comes
 * first: its result decides whether the item itself goes through `readAudioFields`, or an empty
 * record does while the material passes through `withoutAudio`. The timeline of sentences is held
 * to more than the rest: it needs two approvals and rows that are all in order, or it stays empty
 * while the recording's address is still given.
 */
import type { QuestionAudio } from '../../../../contract/exam/session';
import { type FieldsOf, isRecord, listOf, recordOf, textIn, wordIn } from '../../records/fields';
import { codeOf, firstNumber } from './itemFields';
import type { GroupFields, MaterialFields, QuestionFields, UnitFields } from './questionFields';

const LISTENING_CODES = ['listening', 'listen', 'listening_choice', 'listening_comprehension'];
const LINE_TYPES = ['instruction', 'dialogue', 'question', 'choice'] as const;

/** One sentence of a recording; times count from the start of the item's audio. */
export interface ListeningSegment {
  /**
   * Counted anew from 1; a number sent by the server is not used.
   */
  seq: number;
  speaker: string;
  line_type: (typeof LINE_TYPES)[number];
  jp_text: string;
  zh_text: string;
  start_ms: number;
  end_ms: number;
}

export interface AudioFields {
  audio_url: string;
  audio_attachment_id: number;
  audio_duration_sec: number;
  audio_binding_level: string;
  audio_identity: string;
  /** As the server sent it: see `normalizeListeningUnit`. */
  listening_unit: UnitFields | null;
  listening_group: GroupFields | null;
  audio_review_status: string;
  audio_timeline_status: string;
  audio_segments: ListeningSegment[];
  audio_timeline_version: number;
}

export function isListeningQuestion(item: QuestionFields): boolean {
  const material = recordOf<MaterialFields>(item.set_material);
  // One matching code is enough, but it must match whole. The section name is asked only when no
  // code matches, and the material's name only when the item has none.
  const codes = [item.section_code, item.domain_code, material.domain_code].map(codeOf);
  if (codes.some((code) => LISTENING_CODES.includes(code))) return true;
  return /聴解|听力|listening/i.test(textIn(item, 'section_name') || textIn(material, 'section_name'));
}

type SegmentFields = FieldsOf<
  NonNullable<QuestionAudio['audio_segments']>[number],
  'startMs' | 'endMs' | 'jpText' | 'zhText' | 'lineType' | 'text'
>;

/** One bad row empties the whole timeline: sentences that run beside the sound would mislead. */
function normalizeAudioSegments(rows: unknown, durationSec: unknown = 0): ListeningSegment[] {
  // A duration of 12 seconds allows times up to 12000; without a usable duration there is no upper
  // limit.
  const limitMs = Number(durationSec) > 0 ? Number(durationSec) * 1000 : Infinity;
  // Unreadable and negative times become 0. As an end, 0 fails the check below; as a start it can
  // pass only in the first row, since later ones must follow an end above 0.
  const timeOf = (value: unknown) => Math.max(0, Number(value) || 0);
  const segments: ListeningSegment[] = [];

  for (const row of listOf(rows)) {
    if (!isRecord<SegmentFields>(row)) return [];
    const start = timeOf(row.start_ms ?? row.startMs);
    const end = timeOf(row.end_ms ?? row.endMs);
    const text = wordIn(row, 'jp_text', 'jpText', 'text');
    // A missing type counts as dialogue, but an unknown one finds no match and empties the
    // timeline.
    const typeName = codeOf(textIn(row, 'line_type', 'lineType') || 'dialogue');
    const lineType = LINE_TYPES.find((type) => type === typeName);
    // Gaps are allowed and overlaps are not: after a sentence that ends at 1500, the next may
    // start at 1500 but not at 1499.
    const inOrder = start >= (segments.at(-1)?.end_ms ?? 0) && end > start && end <= limitMs;
    if (!Number.isInteger(start) || !Number.isInteger(end) || !inOrder || !text || !lineType) return [];
    segments.push({
      seq: segments.length + 1,
      speaker: wordIn(row, 'speaker'),
      line_type: lineType,
      jp_text: text,
      zh_text: wordIn(row, 'zh_text', 'zhText'),
      start_ms: start,
      end_ms: end,
    });
  }
  return segments;
}

/** Of a listening item; an empty record gives the fields of a question without sound. */
export function readAudioFields(item: QuestionFields): AudioFields {
  const review = codeOf(item.audio_review_status) || 'none';
  const timeline = codeOf(item.audio_timeline_status) || 'none';
  // Both are needed: an approved recording with an unapproved timeline keeps its address but gets
  // no sentences and version 0.
  const approved = review === 'approved' && timeline === 'approved';
  return {
    audio_url: textIn(item, 'audio_url'),
    audio_attachment_id: firstNumber(item.audio_attachment_id),
    audio_duration_sec: firstNumber(item.audio_duration_sec),
    audio_binding_level: textIn(item, 'audio_binding_level'),
    audio_identity: textIn(item, 'audio_identity'),
    listening_unit: isRecord<UnitFields>(item.listening_unit) ? item.listening_unit : null,
    listening_group: isRecord<GroupFields>(item.listening_group) ? item.listening_group : null,
    audio_review_status: review,
    audio_timeline_status: timeline,
    audio_segments: approved ? normalizeAudioSegments(item.audio_segments, item.audio_duration_sec) : [],
    audio_timeline_version: approved ? firstNumber(item.audio_timeline_version) : 0,
  };
}

/**
 * Also the list of names that `withoutAudio` clears: a sound field not named here stays in the
 * material. Only fields the material already has are blanked, so `hasField` gives the same answer
 * before and after.
 */
const silence: MaterialFields = {
  audio_url: '',
  audio: '',
  audio_attachment_id: 0,
  audio_duration_sec: 0,
  audio_binding_level: '',
  audio_identity: '',
  paper_audio: null,
};

/** A paper's recording may hang on the material of all its sets, also where nothing is to be heard. */
export const withoutAudio = (material: MaterialFields): MaterialFields => ({
  ...material,
  ...Object.fromEntries(Object.entries(silence).filter(([name]) => Object.hasOwn(material, name))),
});
