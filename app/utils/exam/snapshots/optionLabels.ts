/*
 * Decides which label stands before each answer option: the one recorded from the printed paper,
 * or the app's own letter. `readOptionLabelFields` checks the raw question once and keeps snapshot
 * and owner only if everything agrees; `optionLabelsOf` later takes those fields, compares the
 * paper, and validates again against the options it is about to show. Absent and invalid are kept
 * apart throughout, since absent labels fall back to letters while invalid ones yield no labels at
 * all.
 */
import type { OptionLabelSnapshot } from '../../../../contract/exam/snapshots';
import { type FieldsOf, isAbsent, recordOf } from '../../records/fields';
import { firstNumber } from '../questions/itemFields';
import type { MaterialFields, QuestionFields } from '../questions/questionFields';
import { type ExamQuestionOption, normalizeQuestionOptions, optionDisplayLetter } from '../questions/questionOptions';
import {
  hasExactKeys,
  isSameOwner,
  isSnapshot,
  isSnapshotOwner,
  keysOfOptions,
  sameJson,
  type SnapshotOwner,
  type SnapshotStatus,
} from './snapshotOwner';

/** Listening options are printed as 1 to 4; reading options as letters, in the paper's own order. */
const NUMBERED = 'original-option-label-snapshot-v1';
const LETTERED = 'original-option-label-snapshot-v2-alpha';

interface OptionLabel {
  readonly key: string;
  readonly label: string;
}

type OptionLabelCheck =
  { status: 'valid'; labels: readonly OptionLabel[] } | { status: 'absent' | 'invalid'; labels: null };

export interface OptionLabelFields {
  original_option_label_status: SnapshotStatus;
  original_option_labels: FieldsOf<OptionLabelSnapshot> | null;
  original_option_label_owner: SnapshotOwner | null;
}

const matches = (value: unknown, form: RegExp): value is string => typeof value === 'string' && form.test(value);

export function validateOptionLabelSnapshot(
  snapshot: unknown,
  expectedOwner: unknown,
  options: unknown,
): OptionLabelCheck {
  if (isAbsent(snapshot)) return { status: 'absent', labels: null };
  const invalid = { status: 'invalid', labels: null } as const;
  // The owner is checked for its shape first, because the comparison below walks its fields.
  if (!isSnapshot<OptionLabelSnapshot>(snapshot, 'labels', 'source-option-labels') || !isSnapshotOwner(expectedOwner))
    return invalid;

  const { schema, owner, labels } = snapshot;
  if (!isSameOwner(owner, expectedOwner) || !Array.isArray(options) || !Array.isArray(labels)) return invalid;

  const keys = keysOfOptions(options);
  // Lettered snapshots need exactly A, B, C, D in that order. Numbered ones take three or four
  // keys, each a single character from 1 to 4 or A to D, so an option with key B may still be
  // printed as 1.
  const keysFit =
    schema === LETTERED
      ? sameJson(keys, ['A', 'B', 'C', 'D'])
      : schema === NUMBERED && [3, 4].includes(keys.length) && keys.every((key) => matches(key, /^[1-4A-D]$/));
  // Repeated keys would make a label ambiguous, and the owner must list the same keys in the same
  // order as the options.
  if (!keysFit || new Set(keys).size !== keys.length || !sameJson(keys, owner.option_keys)) return invalid;

  // Labels pair with options by position. In a numbered snapshot the third label must be the
  // string 3; in a lettered one it may be any letter from A to D, whatever its key.
  const isLabel = (entry: unknown, index: number): entry is OptionLabel =>
    hasExactKeys<OptionLabel>(entry, ['key', 'label']) &&
    entry.key === keys[index] &&
    (schema === LETTERED ? matches(entry.label, /^[A-D]$/) : entry.label === String(index + 1));
  if (labels.length !== keys.length || !labels.every(isLabel)) return invalid;
  // The entries are copied before freezing, so the caller's snapshot stays as it was.
  return { status: 'valid', labels: Object.freeze(labels.map((entry) => Object.freeze({ ...entry }))) };
}

/** The label that the paper printed before this option; without a valid snapshot, the app's own letter. */
export function originalOptionLabel(
  key: string,
  index: number,
  snapshot: unknown,
  expectedOwner: unknown,
  options: unknown,
): string {
  const printed = validateOptionLabelSnapshot(snapshot, expectedOwner, options).labels?.[index];
  return printed?.key === key ? printed.label : optionDisplayLetter(key, index);
}

/**
 * Ties the owner to the question at hand, so that labels of another item, section or set are
 * turned down. Lettered labels go only with single-choice reading questions, numbered ones only
 * with listening.
 */
function belongsTo(item: QuestionFields, owner: SnapshotOwner, lettered: boolean): boolean {
  const material = recordOf<MaterialFields>(item.set_material);
  const rightKind = lettered
    ? item.section_code === 'reading' && item.interaction_type === 'choice_single'
    : item.section_code === 'listening';
  return (
    rightKind &&
    Number(item.question_item_id) === owner.item_id &&
    Number(item.section_id) === owner.section_id &&
    firstNumber(material.set_id, material.id, item.set_id) === owner.set_id
  );
}

const withoutLabels = (status: 'absent' | 'invalid'): OptionLabelFields => ({
  original_option_label_status: status,
  original_option_labels: null,
  original_option_label_owner: null,
});

export function readOptionLabelFields(question: unknown): OptionLabelFields {
  const item = recordOf<QuestionFields>(question);
  const { original_option_label_status: status, original_option_labels: snapshot } = item;
  const owner = item.original_option_label_owner;
  const unmentioned = [status, snapshot, owner].every((value) => value === undefined);
  // Absence must be consistent: either none of the three fields is defined, or the status says
  // absent and the other two are empty. A status of absent beside a snapshot therefore counts as
  // invalid.
  if (unmentioned || (status === 'absent' && isAbsent(snapshot) && isAbsent(owner))) return withoutLabels('absent');

  // The order matters: `belongsTo` reads the owner's ids, so the owner's shape has to be settled
  // before it.
  const valid =
    status === 'valid' &&
    isSnapshotOwner(owner) &&
    belongsTo(item, owner, recordOf<OptionLabelSnapshot>(snapshot).schema === LETTERED) &&
    validateOptionLabelSnapshot(snapshot, owner, normalizeQuestionOptions(item)).status === 'valid';
  if (!valid) return withoutLabels('invalid');
  return {
    original_option_label_status: 'valid',
    original_option_labels: recordOf<OptionLabelSnapshot>(snapshot),
    original_option_label_owner: owner,
  };
}

/** What stands before each option of a question of this paper; `null` when it has printed labels that cannot be trusted. */
export function optionLabelsOf(
  question: OptionLabelFields & { options: readonly ExamQuestionOption[] },
  paperId: string,
): string[] | null {
  const { original_option_label_status: status, original_option_labels: snapshot, options } = question;
  const owner = question.original_option_label_owner;
  // Only an owner that is present is compared, so a question without a snapshot passes on to the
  // app's letters.
  if (status === 'invalid' || (owner && owner.paper_id !== Number(paperId))) return null;
  return options.map(({ key }, index) => originalOptionLabel(key, index, snapshot, owner, options));
}
