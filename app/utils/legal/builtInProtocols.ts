import record from '../../../public/static/legal/owner-protocols.json';

/** One paragraph, or a table whose first row is its head. An empty paragraph is a blank line. */
export type ProtocolBlock = { type: 'paragraph'; text: string } | { type: 'table'; rows: string[][][] };

export interface ProtocolDocument {
  key: string;
  title: string;
  /** The date of the text, as `2026-10-09`. */
  revision: string;
  /** Where the text was taken from, and the digest of that file. */
  source_file: string;
  source_sha256: string;
  /** Every text of the document in reading order. */
  paragraphs: string[];
  blocks: ProtocolBlock[];
  /** The document as HTML, and the digest of it. */
  content: string;
  sha256: string;
}

export interface OwnerProtocols {
  authority: string;
  /** Whether anything was changed on the way from the source file. */
  text_modified: boolean;
  documents: ProtocolDocument[];
}

/** The app's own copy of its legal documents, to be read before consent and without a network. `npm run legal` makes it. */
const ownerProtocols = record as OwnerProtocols;

export function findBuiltInProtocol(key: string): ProtocolDocument {
  const document = ownerProtocols.documents.find((one) => one.key === key);
  if (!document) throw new Error('unknown_protocol_key');
  return document;
}
