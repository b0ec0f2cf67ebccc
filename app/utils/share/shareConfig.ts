import type { ApiEnvelope } from '../../../contract/envelope';
import type { ShareConfigAnswer } from '../../../contract/site';
import { platform } from '../../../platform/current';
import { apiBaseUrl, appName, shareBaseLink } from '../../config';
import { withinOr } from '../async/within';
import { type FieldsOf, recordOf } from '../records/fields';
import { validateShareUrl } from './shareUrl';

/** What is shared; the server may have a link of its own for each. */
export type ShareScene = keyof ShareConfigAnswer['scene_links'];

interface ShareConfig {
  title: string;
  description: string;
  link: string;
}

const DEFAULT_DESCRIPTION = '查词、背词、刷题、跟读，陪你学好日语。';
const MAX_TITLE_LENGTH = 100;
const MAX_DESCRIPTION_LENGTH = 300;

const REQUEST_TIMEOUT_MS = 3000;
/** Somebody has tapped and waits: after this time the built-in texts do. */
const PATIENCE_MS = 3500;

/** Plain text of at most `maximum` characters. */
function clampShareText(value: unknown, maximum: number, fallback: string): string {
  if (typeof value !== 'string') return fallback;
  const plain = value
    .replace(/<[^>]*>/g, '')
    .replace(/[\u0000-\u001f\u007f]/g, ' ')
    .trim();
  return [...plain].slice(0, maximum).join('') || fallback;
}

/** The link of the scene, else the general one, else the caller's: the first that may be shared. */
function resolveShareLink(data: FieldsOf<ShareConfigAnswer>, scene: ShareScene, base: string): string {
  const sceneLinks = recordOf<ShareConfigAnswer['scene_links']>(data.scene_links);
  const links = [sceneLinks[scene], data.link, base];
  return links.map(validateShareUrl).find(Boolean) ?? shareBaseLink;
}

function buildShareConfig(answered: unknown, scene: ShareScene, base: string): ShareConfig {
  const data = recordOf<ShareConfigAnswer>(answered);
  return {
    title: clampShareText(data.title, MAX_TITLE_LENGTH, appName),
    description: clampShareText(data.description, MAX_DESCRIPTION_LENGTH, DEFAULT_DESCRIPTION),
    link: resolveShareLink(data, scene, base),
  };
}

/** Never fails: without an answer in time the built-in texts and the caller's link serve. It asks as anybody, without the login. */
export async function fetchShareConfig(
  scene: ShareScene,
  base = shareBaseLink,
  http = platform.http,
): Promise<ShareConfig> {
  try {
    const task = http.request({
      url: `${apiBaseUrl}/h5/shareConfig`,
      headers: { Accept: 'application/json' },
      credentials: false,
      timeoutMs: REQUEST_TIMEOUT_MS,
    });
    const response = await withinOr(PATIENCE_MS, task.result, () => void task.abort());
    const body = recordOf<ApiEnvelope>(response?.statusCode === 200 && response.data);
    return buildShareConfig(body.code === 1 ? body.data : null, scene, base);
  } catch {
    return buildShareConfig(null, scene, base);
  }
}

/** For posters, QR codes and buttons that copy the link. */
export const getShareLink = async (scene: ShareScene, base?: string): Promise<string> =>
  (await fetchShareConfig(scene, base)).link;
