import { type Fields, isRecord, recordOf } from '../../records/fields';
import { isWholeFrom } from '../../records/numbers';

/** The one item, in the one revision, that something taken from a printed paper belongs to. */
export interface SnapshotOwner {
  paper_id: number;
  section_id: number;
  set_id: number;
  item_id: number;
  paper_revision: number;
  set_revision: number;
  option_keys: unknown[];
  content_sha256: string;
}

const OWNER_IDS = ['paper_id', 'section_id', 'set_id', 'item_id'] as const;
const OWNER_REVISIONS = ['paper_revision', 'set_revision'] as const;
const SNAPSHOT_DIGESTS = [
  'source_sha256',
  'source_receipt_sha256',
  'ledger_payload_sha256',
  'ledger_provenance_sha256',
];

/** A record with these fields and no others. */
export const hasExactKeys = (value: unknown, keys: readonly string[]): value is Fields =>
  isRecord(value) && Object.keys(value).length === keys.length && keys.every((key) => Object.hasOwn(value, key));

export const isDigest = (value: unknown): value is string => typeof value === 'string' && /^[0-9a-f]{64}$/.test(value);

export const isSourceId = (value: unknown): boolean => typeof value === 'string' && /^src-[0-9a-f]{20}$/.test(value);

export const sameJson = (a: unknown, b: unknown): boolean => JSON.stringify(a) === JSON.stringify(b);

export const keysOfOptions = (options: readonly unknown[]): unknown[] =>
  options.map((option) => recordOf(option)['key']);

export const isSnapshotOwner = (value: unknown): value is SnapshotOwner =>
  hasExactKeys(value, [...OWNER_IDS, ...OWNER_REVISIONS, 'option_keys', 'content_sha256']) &&
  OWNER_IDS.every((key) => isWholeFrom(value[key], 1)) &&
  OWNER_REVISIONS.every((key) => isWholeFrom(value[key], 0)) &&
  Array.isArray(value['option_keys']) &&
  isDigest(value['content_sha256']);

export const isSameOwner = (a: SnapshotOwner, b: SnapshotOwner): boolean =>
  (Object.keys(a) as (keyof SnapshotOwner)[]).every((key) => sameJson(a[key], b[key]));

/** What all snapshots have around their `payload` field: owner, origin, and the digests of source and review. */
export function isSnapshot(
  value: unknown,
  payload: string,
  resource: string,
): value is Fields & { owner: SnapshotOwner } {
  if (!hasExactKeys(value, ['schema', 'origin', 'owner', payload, 'resource_key', 'source_id', ...SNAPSHOT_DIGESTS])) {
    return false;
  }
  const { owner, source_id: sourceId } = value;
  return (
    value['origin'] === 'approved_original_source' &&
    isSnapshotOwner(owner) &&
    value['resource_key'] === `${resource}:paper:${owner.paper_id}` &&
    isSourceId(sourceId) &&
    SNAPSHOT_DIGESTS.every((key) => isDigest(value[key]))
  );
}

export type SnapshotStatus = 'absent' | 'valid' | 'invalid';
