/*
 * Feeds `validateSpecialListeningSet` made-up drills and compares the code it returns, without its
 * common prefix; an empty text means a valid drill. `units` makes questions that share listening
 * units, `files` makes questions with a file of their own, and both pass through the same
 * normalizing step as the questions of a session.
 */
import { expect, it } from 'vitest';
import { normalizeSessionQuestions } from '../../../utils/exam/questions/examQuestion';
import { validateSpecialListeningSet } from './drillCheck';

const MIXED = 'mixed_audio_groups_480_to_600_seconds';
const QUARTER = 'jlpt_problem5_mixed_audio_25_percent_480_to_600_seconds';

/** Units of these sizes that last 540 s together; `last` changes the last of them. */
function units(sizes: number[], selection_rule?: string, last = {}): object[] {
  // Counts on over the units, so sizes 1, 2, 1 give the numbers 1, then 2 and 3, then 4.
  let count = 0;
  return sizes.flatMap((size, index) => {
    const numbers = Array.from({ length: size }, () => ++count);
    const listening_unit = {
      id: `u${index}`,
      status: 'ready',
      audio_url: `/${index}.mp3`,
      question_nos: numbers,
      item_ids: numbers,
      start_ms: 0,
      end_ms: Math.round(540_000 / sizes.length),
      selection_rule,
      ...(index === sizes.length - 1 && last),
    };
    // One row for each question, all with the same unit object, so the questions of a unit agree
    // about it.
    return numbers.map(() => ({ listening_unit }));
  });
}

const files = (audio_duration_sec: number, attachments: number[], audio_identity = ''): object[] =>
  attachments.map((audio_attachment_id) => ({
    audio_url: '/a.mp3',
    audio_binding_level: 'item',
    audio_attachment_id,
    audio_duration_sec,
    audio_identity,
  }));

// The shares behind the mixed rows: 2 of 8 questions is 0.25, 5 of 8 is 0.625, and 4 of 8 is 0.5,
// which is not more than half. Four of 12 is near enough to a quarter, but the group itself is too
// large. The unit that is too long makes 270,000 + 330,001 ms, and the short files make 479 s.
it.each([
  ['units', units([1, 2, 1]), ''],
  ['one unit', units([2]), 'total_duration_invalid'],
  ['too long a unit', units([1, 1], undefined, { end_ms: 330_001 }), 'total_duration_invalid'],
  ['one range twice', units([1, 1], undefined, { audio_url: '/0.mp3' }), 'duplicate_track'],
  ['half a unit', units([1, 2]).slice(0, 2), 'track_metadata_unavailable'],
  ['units and files', [...units([1, 1]), ...files(10, [1])], 'track_metadata_unavailable'],
  ['two rules', units([1, 2], MIXED, { selection_rule: QUARTER }), 'track_metadata_unavailable'],
  ['a quarter in groups', units([2, 1, 1, 1, 1, 1, 1], QUARTER), ''],
  ['a group of four', units([4, 1, 1, 1, 1, 1, 1, 1, 1], QUARTER), 'mixed_group_unavailable'],
  ['most in groups', units([3, 2, 1, 1, 1], MIXED), ''],
  ['half in groups', units([2, 2, 1, 1, 1, 1], MIXED), 'mixed_group_unavailable'],
  ['files', files(240, [1, 2]), ''],
  ['one file', files(500, [1]), 'track_count_unavailable'],
  ['short files', files(239.5, [1, 2]), 'total_duration_invalid'],
  ['one file twice', files(240, [1, 1]), 'duplicate_track'],
  ['one clip twice', files(300, [1, 1], 'clip:a'), 'total_duration_invalid'],
])('judges a drill of %s', (_name, rows, fault) => {
  // Numbers and ids follow the order of the rows, as in `units`. Half a unit fails because its
  // unit still names question 3, which was cut off.
  const list = rows.map((row, at) => ({ ...row, question_no: at + 1, id: at + 1, section_code: 'listening' }));
  const found = validateSpecialListeningSet(normalizeSessionQuestions({ list }).list, 'jlpt');
  expect(found.replace('special_listening_', '')).toBe(fault);
});
