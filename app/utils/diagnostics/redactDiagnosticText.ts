import { platform } from '../../../platform/current';
import { readToken } from '../login/storedLogin';
import { textOf } from '../text/textOf';

const MAX_LENGTH = 1000;
const REDACTED = '[REDACTED]';

/** A key that a login, a password or the text of an exam may stand behind. A JSON text inside another one escapes its quotes. */
const SENSITIVE_KEY = new RegExp(
  `(?<!\\w)(?:${[
    '(?:(?:access|refresh|id|session)_)?token',
    'authorization|cookie|csrf|secret|credentials?|passw(?:or)?d|api_?key',
    '(?:(?:user|correct)_)?answers?',
    'prompt|content|stem|options?|option_text|question(?:_text)?',
  ].join('|')})(?:\\\\*["'])?\\s*[:=]`,
  'i',
);

export const clip = (text: string, length: number): string =>
  text.length > length ? `${text.slice(0, length)}…` : text;

/** Any value as a text that may be handed to somebody else: without queries of addresses, logins and exam content. */
export function redactDiagnosticText(value: unknown): string {
  let text = withoutOwnToken(textOf(value))
    // Browsers quote what they could not read.
    .replace(/"[^]{0,80}"(?=(?:\.{3})? is not valid JSON)/g, `"${REDACTED}"`)
    .replace(/(https?:\/\/[^\s?#]*)[?#]\S*/gi, '$1')
    // The last step of a path is enough to know it by, and is found without looking at a long text again and again.
    .replace(/(\/[\p{L}\p{N}.~!$&'()*+,;=:@%_-]*)\?[^\s"'<>)]*/gu, '$1');
  const key = SENSITIVE_KEY.exec(text);
  if (key) text = text.slice(0, key.index + key[0].length) + REDACTED;
  return clip(text.replace(/(bearer\s+)[^\r\n,;]*/gi, `$1${REDACTED}`), MAX_LENGTH);
}

/** A message can quote the token without saying what it is: "… is not a valid header value". */
function withoutOwnToken(text: string): string {
  const token = readToken(platform.storage);
  return token ? text.replaceAll(token, REDACTED) : text;
}
