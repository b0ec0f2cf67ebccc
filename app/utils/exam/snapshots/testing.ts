export const digest = 'a'.repeat(64);
const keys = ['A', 'B', 'C', 'D'];
export const options = keys.map((key) => ({ key }));
export const ids = { paper_id: 12, section_id: 2, set_id: 3, item_id: 4 };
/** Names the question that a snapshot was taken of. */
export const owner = { ...ids, paper_revision: 0, set_revision: 1, option_keys: keys, content_sha256: digest };
/** What every snapshot of a printed source carries. */
export const sealed = (resource: string) => ({
  origin: 'approved_original_source',
  owner,
  resource_key: `${resource}:paper:12`,
  source_id: `src-${'b'.repeat(20)}`,
  source_sha256: digest,
  source_receipt_sha256: digest,
  ledger_payload_sha256: digest,
  ledger_provenance_sha256: digest,
});
