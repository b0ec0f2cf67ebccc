/*
 * Serves two legal pages from disk, either as the whole HTML file or as a record that holds the
 * inside of its body.
 */
import type { PublishedProtocol } from '../../contract/site';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { projectFolder } from '../settings';

/** An operator replaces these pages; the next reader sees the new text. */
const documents = {
  user_agreement: { title: '用户协议', file: 'agreement.html' },
  privacy_policy: { title: '隐私政策', file: 'privacy.html' },
} as const;

export const documentKeys = Object.keys(documents) as DocumentKey[];
type DocumentKey = keyof typeof documents;

export const documentPage = (key: DocumentKey): Promise<string> =>
  readFile(join(projectFolder, 'public/static/legal', documents[key].file), 'utf8');

export async function publishedDocument(key: DocumentKey): Promise<PublishedProtocol> {
  // The s flag lets the body span several lines. A page in which no lowercase body element is
  // found gives empty content, not an error.
  const content = /<body[^>]*>(.*)<\/body>/s.exec(await documentPage(key))?.[1] ?? '';
  return { key, category: 'app_protocol', title: documents[key].title, content };
}
