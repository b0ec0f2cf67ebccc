import { apiBaseUrl } from '../../config';
import { positiveId } from '../records/positiveId';

type Text = string | null;
type Numeric = number | string | null;

/** What the records of words, entries and examples say about how they sound. Each names it in its own way. */
export interface WordAudioSource {
  readonly audio_url?: Text;
  readonly audioUrl?: Text;
  readonly audio_attachment?: Text;
  readonly audio_version?: Numeric;
  readonly audioVersion?: Numeric;
  readonly entry_id?: Numeric;
  readonly entryId?: Numeric;
  readonly entry_pos_id?: Numeric;
  readonly entryPosId?: Numeric;
  readonly activePosId?: Numeric;
  readonly pitch?: Numeric;
  readonly accent?: Numeric;
}

/** What an editor writes where nobody has looked the accent up yet. */
const UNKNOWN_PITCH = '待确认';

const ABSOLUTE_URL = /^https?:\/\//i;
/** An added parameter would break the signature. */
const SIGNED_URL = /[?&](signature|ossaccesskeyid|x-oss-signature|x-amz-signature)=/i;

/** How a headword sounds: an entry is always spoken, since its stored file may be of another reading. */
export function wordAudioUrl(record: WordAudioSource, text: string, base = apiBaseUrl): string {
  const entryId = positiveId(record.entry_id) || positiveId(record.entryId);
  const stored = entryId ? '' : storedWordAudioUrl(record, base);
  return (
    stored ||
    ttsWordAudioUrl(text, base, entryId, {
      entryPosId: positiveId(record.entry_pos_id) || positiveId(record.entryPosId) || positiveId(record.activePosId),
      pitch: record.pitch ?? record.accent ?? '',
    })
  );
}

/** How an example sentence sounds. */
export function exampleAudioUrl(record: WordAudioSource, text: string, base = apiBaseUrl): string {
  return storedWordAudioUrl(record, base) || ttsWordAudioUrl(text, base);
}

/** The record's own file, with its version in the address, so that a new recording is not hidden by a cached one. "" without a file. */
export function storedWordAudioUrl(record: WordAudioSource, base = apiBaseUrl): string {
  const named = [record.audio_url, record.audioUrl, record.audio_attachment].find((path) => path?.trim());
  if (!named) return '';
  const url = absoluteUrl(named.trim(), base);
  const version = Number(record.audio_version || record.audioVersion);
  return version > 0 && ABSOLUTE_URL.test(url) && !SIGNED_URL.test(url) ? withVersion(url, version) : url;
}

/** The server's voice. "" without a text or a server. */
export function ttsWordAudioUrl(
  text: string,
  base = apiBaseUrl,
  entryId: Numeric = 0,
  { entryPosId = 0, pitch = '' }: { entryPosId?: Numeric; pitch?: Numeric } = {},
): string {
  const server = base.replace(/\/+$/, '');
  const spoken = text.trim();
  if (!spoken || !server) return '';
  const accent = String(pitch ?? '').trim();
  const details: [name: string, value: string | number][] = [
    ['entry_id', positiveId(entryId)],
    ['entry_pos_id', positiveId(entryPosId)],
    ['pitch', accent === UNKNOWN_PITCH ? '' : accent],
  ];
  return [
    `${server}/speech/word?text=${encodeURIComponent(spoken)}`,
    ...details.filter(([, value]) => value).map(([name, value]) => `${name}=${encodeURIComponent(value)}`),
  ].join('&');
}

/** Where a sound or a film lies that the server names by its path. "" for none. */
export const mediaFileUrl = (path: string): string => path && absoluteUrl(path, apiBaseUrl);

function absoluteUrl(path: string, base: string): string {
  const [origin, scheme] = /^(https?:)\/\/[^/?#\s]+/i.exec(base.trim()) ?? [];
  if (!origin || ABSOLUTE_URL.test(path)) return path;
  return path.startsWith('//') ? `${scheme}${path}` : `${origin}/${path.replace(/^\/+/, '')}`;
}

function withVersion(url: string, version: number): string {
  const [address = '', ...fragment] = url.split(/(?=#)/);
  const parameter = `v=${encodeURIComponent(version)}`;
  const versioned = /[?&]v=/.test(address)
    ? address.replace(/([?&])v=[^&]*/, `$1${parameter}`)
    : `${address}${address.includes('?') ? '&' : '?'}${parameter}`;
  return versioned + fragment.join('');
}
