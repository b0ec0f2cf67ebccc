import { isSecureUrl } from '../../../platform/origin';
import { apiBaseUrl } from '../../config';

const wordSpeechAddress = `${apiBaseUrl}/speech/word`.toLowerCase();

/** The server's voice, and nothing that only looks like it. */
function isWordSpeechUrl(url: string): boolean {
  const isOurs = isSecureUrl(apiBaseUrl) && url.toLowerCase().startsWith(wordSpeechAddress);
  return isOurs && /^(\?[^\s#]*)?$/.test(url.slice(wordSpeechAddress.length));
}

/** What the app's own player can play from the network. */
export function isRecoverableAudioUrl(url: string): boolean {
  return isWordSpeechUrl(url) || ['mp3', 'm4a', 'aac', 'wav', 'mp4'].includes(secureFileExtension(url));
}

/** What may be fetched as a file when its stream breaks: short sounds. The other kinds are whole lessons. */
export function isDownloadRecoverable(url: string): boolean {
  return isWordSpeechUrl(url) || secureFileExtension(url) === 'mp3';
}

function secureFileExtension(url: string): string {
  const extension = /^[^\s?#]+\.([a-z0-9]+)([?#]\S*)?$/i.exec(url)?.[1] ?? '';
  return isSecureUrl(url) ? extension.toLowerCase() : '';
}
