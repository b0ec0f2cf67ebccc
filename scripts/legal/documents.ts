/*
 * Builds the files that ship from the legal texts, without writing them. Each text is read into
 * blocks, and the blocks give its paragraphs, its HTML and the date of its revision. `legalFiles`
 * gathers both documents in one JSON record and adds a page for each. Nothing here depends on the
 * clock, so the same texts give the same files, which a test relies on when it compares them with
 * those on the disk.
 */
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { OwnerProtocols, ProtocolDocument } from '../../app/utils/legal/builtInProtocols';
import { readBlocks, renderBlocks, textsOf } from './blocks';

/** The legal texts lie beside this file, one line a paragraph. An operator writes their own there and runs `npm run legal`. */
const documents = [
  { key: 'user_agreement', title: '用户协议', file: 'agreement' },
  { key: 'privacy_policy', title: '隐私政策', file: 'privacy' },
] as const;

const sha256 = (content: string | Buffer): string => createHash('sha256').update(content).digest('hex');

function readDocument({ key, title, file }: (typeof documents)[number]): ProtocolDocument {
  const source_file = `${file}.txt`;
  // Read as bytes, so that `source_sha256` is the digest of the file as it lies, before any
  // decoding.
  const source = readFileSync(join(import.meta.dirname, source_file));
  const blocks = readBlocks(source.toString());
  const paragraphs = textsOf(blocks);
  const content = renderBlocks(blocks);
  return {
    key,
    title,
    revision: revisionOf(paragraphs, source_file),
    source_file,
    source_sha256: sha256(source),
    paragraphs,
    blocks,
    content,
    sha256: sha256(content),
  };
}

/**
 * The first line with a date wins, and it must hold nothing else. `更新日期：2026年1月9日` gives
 * `2026-01-09`.
 */
function revisionOf(paragraphs: string[], file: string): string {
  for (const text of paragraphs) {
    // Without a match the empty list leaves `year` undefined, and the search goes on.
    const [, year, month = '', day = ''] = /^更新日期：(\d{4})年(\d{1,2})月(\d{1,2})日$/.exec(text) ?? [];
    if (year) return [year, month.padStart(2, '0'), day.padStart(2, '0')].join('-');
  }
  // A text without a date stops the whole run, so no document ships without a revision.
  throw new Error(`${file} has no line such as "更新日期：2026年10月9日"`);
}

/**
 * Title and content go in unescaped: the title comes from the list above, and `readBlocks` has
 * refused markup in the text.
 */
const renderPage = ({ title, content }: ProtocolDocument): string => `<!doctype html>
<html lang="zh-CN">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title}</title>
<style>
body { max-width: 760px; margin: 0 auto; padding: 20px 16px 48px; color: #1f2937; font: 15px/1.8 system-ui, "PingFang SC", "Microsoft YaHei", "Noto Sans CJK SC", sans-serif; }
h1 { font-size: 22px; line-height: 1.4; }
h2 { margin-top: 32px; font-size: 18px; }
h3 { font-size: 16px; }
th { background: #f3f4f6; text-align: left; }
</style>
</head>
<body>${content}</body>
</html>
`;

/** What ships with the app, by its name below `public/static/legal/`. */
export function legalFiles(): Record<string, string> {
  // The documents keep the order of the list above, which the pages below need.
  const record: OwnerProtocols = {
    authority: 'project-text',
    text_modified: false,
    documents: documents.map(readDocument),
  };
  // A page is named by its text file, not by its key: `user_agreement` becomes `agreement.html`.
  // The record does not hold that short name, so it is looked up by position.
  const pages = record.documents.map((document, at) => [`${documents[at]?.file}.html`, renderPage(document)]);
  return { 'owner-protocols.json': `${JSON.stringify(record, null, 1)}\n`, ...Object.fromEntries(pages) };
}
