/*
 * Holds the checks that tie data taken from a printed paper to one item and revision. `isSnapshot`
 * tests the shared envelope and, through `isSnapshotOwner`, the owner inside it; schema and
 * payload are left to the caller. Everything rests on exact field sets, so a new field in a
 * snapshot or owner fails until it is listed here.
 */
import type { ShownOption } from '../../../../contract/exam/session';
import type {
  OptionLabelSnapshot,
  SnapshotOwner as NamedOwner,
  SourceAnalysisSnapshot,
} from '../../../../contract/exam/snapshots';
import { type Fields, type FieldsOf, isRecord, type NameIn, recordOf } from '../../records/fields';
import { isWholeFrom } from '../../records/numbers';

/** The one item, in the one revision, that something taken from a printed paper belongs to. */
export type SnapshotOwner = Omit<NamedOwner, 'option_keys'> & { option_keys: unknown[] };

const OWNER_IDS = ['paper_id', 'section_id', 'set_id', 'item_id'] as const;
const OWNER_REVISIONS = ['paper_revision', 'set_revision'] as const;
const SNAPSHOT_DIGESTS = [
  'source_sha256',
  'source_receipt_sha256',
  'ledger_payload_sha256',
  'ledger_provenance_sha256',
] as const;

/** A record with these fields and no others. */
export const hasExactKeys = <Row = Fields>(value: unknown, keys: readonly NameIn<Row>[]): value is FieldsOf<Row> =>
  isRecord(value) && Object.keys(value).length === keys.length && keys.every((key) => Object.hasOwn(value, key));

/**
 * Lowercase only: the same digest in capitals is refused.
 */
export const isDigest = (value: unknown): value is string => typeof value === 'string' && /^[0-9a-f]{64}$/.test(value);

export const isSourceId = (value: unknown): boolean => typeof value === 'string' && /^src-[0-9a-f]{20}$/.test(value);

/**
 * Order counts, both of array entries and of object fields: A, B does not equal B, A.
 */
export const sameJson = (a: unknown, b: unknown): boolean => JSON.stringify(a) === JSON.stringify(b);

export const keysOfOptions = (options: readonly unknown[]): unknown[] =>
  options.map((option) => recordOf<ShownOption>(option).key);

/**
 * Ids start at 1, while a revision may be 0. The entries of `option_keys` are not examined here,
 * which is why their type stays `unknown`.
 */
export const isSnapshotOwner = (value: unknown): value is SnapshotOwner =>
  hasExactKeys<SnapshotOwner>(value, [...OWNER_IDS, ...OWNER_REVISIONS, 'option_keys', 'content_sha256']) &&
  OWNER_IDS.every((key) => isWholeFrom(value[key], 1)) &&
  OWNER_REVISIONS.every((key) => isWholeFrom(value[key], 0)) &&
  Array.isArray(value.option_keys) &&
  isDigest(value.content_sha256);

/**
 * Walks the fields of `a` alone, so both sides should have passed `isSnapshotOwner`, which
 * guarantees equal field sets.
 */
export const isSameOwner = (a: SnapshotOwner, b: SnapshotOwner): boolean =>
  (Object.keys(a) as (keyof SnapshotOwner)[]).every((key) => sameJson(a[key], b[key]));

type AnySnapshot = OptionLabelSnapshot | SourceAnalysisSnapshot;

/** What all snapshots have around their `payload` field: owner, origin, and the digests of source and review. */
export function isSnapshot<Kind extends AnySnapshot>(
  value: unknown,
  payload: 'labels' | 'content',
  resource: string,
): value is FieldsOf<Kind> & { owner: SnapshotOwner } {
  if (
    !hasExactKeys<AnySnapshot>(value, [
      'schema',
      'origin',
      'owner',
      payload,
      'resource_key',
      'source_id',
      ...SNAPSHOT_DIGESTS,
    ])
  ) {
    return false;
  }
  const { owner, source_id: sourceId } = value;
  // The resource key must name the owner's paper: for option labels of paper 12 it is
  // `source-option-labels:paper:12`.
  return (
    value.origin === 'approved_original_source' &&
    isSnapshotOwner(owner) &&
    value.resource_key === `${resource}:paper:${owner.paper_id}` &&
    isSourceId(sourceId) &&
    SNAPSHOT_DIGESTS.every((key) => isDigest(value[key]))
  );
}

export type SnapshotStatus = 'absent' | 'valid' | 'invalid';
