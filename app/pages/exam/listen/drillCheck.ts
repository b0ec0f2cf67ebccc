/*
 * Decides whether a set of questions can be played as a listening drill, and returns a fault code
 * or an empty text. If at least one question carries a listening unit, the whole set is judged by
 * units; otherwise each question is judged by its own audio file. Both ways first check the data
 * question by question, then count the distinct tracks and their total time and end in the same
 * length check. The first fault found is the one returned.
 */
import { listeningDrill } from '../../../../contract/exam/listeningDrill';
import { listOf } from '../../../utils/records/fields';
import type { ExamQuestion } from '../../../utils/exam/questions/examQuestion';
import { codeOf } from '../../../utils/exam/questions/itemFields';
import { type ListeningUnit, normalizeListeningUnit } from '../../../utils/exam/questions/listeningUnit';

const BAD_METADATA = 'special_listening_track_metadata_unavailable';
const DUPLICATE = 'special_listening_duplicate_track';

/** Whether a drill has the mix that its rule promises, by the number of questions in each of its units. */
const selectionRules: ReadonlyMap<unknown, (sizes: number[], groupedShare: number) => boolean> = new Map([
  ['mixed_audio_groups_480_to_600_seconds', (_sizes, share) => share > 0.5],
  [
    'jlpt_problem5_mixed_audio_25_percent_480_to_600_seconds',
    (sizes: number[], share: number) => Math.max(...sizes) <= 3 && Math.abs(share - 0.25) <= 0.1,
  ],
]);

/**
 * Both time limits are inclusive. Too few tracks give the same code as a wrong total, even when
 * the time fits.
 */
function lengthFault(totalMs: number, tracks: number): string {
  const { fewestTracks, shortestMs, longestMs } = listeningDrill;
  const fits = tracks >= fewestTracks && totalMs >= shortestMs && totalMs <= longestMs;
  return fits ? '' : 'special_listening_total_duration_invalid';
}

/** Of questions that each have a file, or a clip of one. */
function fileDrillFault(questions: readonly ExamQuestion[], source: string): string {
  if (questions.length < listeningDrill.fewestTracks) return 'special_listening_track_count_unavailable';
  const attachments = new Set<number>();
  const tracks = new Set<string>();
  let totalMs = 0;
  for (const { audio_url, audio_attachment_id: attachment, audio_identity, ...question } of questions) {
    // Only an identity that starts with `clip:` names a part of a file; any other identity is
    // ignored and the attachment stands for the track.
    const clip = audio_identity.trim().startsWith('clip:') ? audio_identity.trim() : '';
    const durationMs = question.audio_duration_sec * 1000;
    if (!audio_url || codeOf(question.audio_binding_level) !== 'item' || attachment <= 0) return BAD_METADATA;
    // A file may come again only for a question that names a clip, since several clips can be cut
    // from one attachment.
    if (attachments.has(attachment) && !clip) return DUPLICATE;
    if (durationMs <= 0 || durationMs > listeningDrill.longestMs) return BAD_METADATA;
    const track = clip || `attachment:${attachment}`;
    // Must run before the track is added below. Two questions of 300 s on the same clip count 600
    // s for `gaokao` and 300 s for other sources; the number of tracks is 1 in both cases.
    if (source === 'gaokao' || !tracks.has(track)) totalMs += durationMs;
    attachments.add(attachment);
    tracks.add(track);
  }
  return lengthFault(totalMs, tracks.size);
}

/**
 * Makes two lists comparable whatever their order. The numeric comparison keeps 9 before 10, and a
 * repeated value stays, so it makes the lists differ.
 */
const sorted = (values: readonly unknown[]): string =>
  values
    .map(Number)
    .sort((one, other) => one - other)
    .join();

const rangeOf = ({ url, startMs, endMs }: ListeningUnit): string => JSON.stringify([url, startMs, endMs]);

/** Each unit must name exactly the questions that name it, and all of them must say the same of it. */
function unitDrillFault(questions: readonly ExamQuestion[]): string {
  const ruleOf = ({ listening_unit }: ExamQuestion): unknown => listening_unit?.selection_rule;
  // The first known rule found binds the set: from then on a question with another rule, or with
  // none, is a fault. Names that are not in `selectionRules` demand nothing.
  const rule = questions.map(ruleOf).find((name) => selectionRules.has(name));
  const units = new Map<string, ListeningUnit>();
  for (const question of questions) {
    const unit = normalizeListeningUnit(question);
    // A question without a usable unit fails here, so a set that mixes units and plain files is
    // refused.
    if (!unit || (rule && ruleOf(question) !== rule)) return BAD_METADATA;
    // Gathered from the whole set and not just from the questions seen so far, so a unit is
    // complete or faulty at its first question.
    const members = questions.filter((other) => normalizeListeningUnit(other)?.id === unit.id);
    const namesItsMembers =
      sorted(unit.questionNumbers) === sorted(members.map(({ question_no }) => question_no)) &&
      sorted(listOf(question.listening_unit?.item_ids)) === sorted(members.map((one) => one.question_item_id));
    const known = units.get(unit.id);
    if (!namesItsMembers || (known && rangeOf(known) !== rangeOf(unit))) return BAD_METADATA;
    // Two ids for the same stretch of the same file would play it twice. This is checked only for
    // a unit not met before, since the later questions of a unit repeat its range rightly.
    if (!known && [...units.values()].some((other) => rangeOf(other) === rangeOf(unit))) return DUPLICATE;
    units.set(unit.id, unit);
  }

  const sizes = [...units.values()].map(({ questionNumbers }) => questionNumbers.length);
  const singles = sizes.filter((size) => size === 1).length;
  const isMixed = selectionRules.get(rule);
  // A rule needs at least one unit with a single question. The share is that of questions in
  // larger units: with sizes 2, 1, 1, 1, 1, 1, 1 it is (8 - 6) / 8 = 0.25.
  if (isMixed && !(singles > 0 && isMixed(sizes, (questions.length - singles) / questions.length))) {
    return 'special_listening_mixed_group_unavailable';
  }
  // Summed over units and not over questions, so a recording shared by three questions counts
  // once.
  const totalMs = [...units.values()].reduce((sum, { durationMs }) => sum + durationMs, 0);
  return lengthFault(totalMs, units.size);
}

/** The code of what keeps these questions from being a listening drill (see `sessionErrorMessage`); empty when they are one. */
export const validateSpecialListeningSet = (questions: readonly ExamQuestion[], source: string): string =>
  questions.some(({ listening_unit }) => listening_unit)
    ? unitDrillFault(questions)
    : fileDrillFault(questions, source);
