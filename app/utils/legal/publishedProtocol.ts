import type { ApiEnvelope } from '../../../contract/envelope';
import type { PublishedProtocol } from '../../../contract/site';
import { platform } from '../../../platform/current';
import type { Http } from '../../../platform/platform';
import { apiBaseUrl } from '../../config';
import { isRecord, recordOf } from '../records/fields';
import { findBuiltInProtocol } from './builtInProtocols';
import { sanitizeProtocolHtml } from './sanitizeProtocolHtml';

const TIMEOUT_MS = 10_000;

/** What stands on a server whose operator has not written the document yet. */
const unwritten = /初始化占位|请在后台协议管理中完善/;

const protocolUrl = (page: 'detail' | 'view', key: string): string =>
  `${apiBaseUrl}/protocol/${page}?key=${encodeURIComponent(findBuiltInProtocol(key).key)}`;

/** The same document as a page for the browser. */
export const onlineProtocolUrl = (key: string): string => protocolUrl('view', key);

/**
 * The text that the server publishes now, as safe HTML. It is asked for without the request layer: these documents are read before there is
 * any consent or login, so nothing that tells who is reading goes along.
 */
export async function fetchPublishedProtocol(
  key: string,
  http: Pick<Http, 'request'> = platform.http,
): Promise<{ content: string }> {
  const { statusCode, data: body } = await http.request({
    url: protocolUrl('detail', key),
    headers: { Accept: 'application/json' },
    credentials: false,
    timeoutMs: TIMEOUT_MS,
  }).result;

  const published = statusCode === 200 && isRecord<ApiEnvelope>(body) && body.code === 1 ? body.data : undefined;
  const { content } = recordOf<PublishedProtocol>(published);
  const isUsable =
    isRecord<PublishedProtocol>(published) &&
    published.key === key &&
    published.category === 'app_protocol' &&
    typeof content === 'string' &&
    content.trim() !== '' &&
    !unwritten.test(content);
  if (!isUsable) throw new Error('published_protocol_unavailable');

  const safe = sanitizeProtocolHtml(content);
  if (!safe.replace(/<[^>]*>/g, '').trim()) throw new Error('published_protocol_empty');
  return { ...published, content: safe };
}
