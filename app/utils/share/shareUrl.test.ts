/*
 * Pins down which addresses validateShareUrl lets out and which it refuses. An accepted address
 * comes back as text and a refused one as an empty string, which lets callers move on to their
 * next candidate.
 */
import { expect, it } from 'vitest';
import { shareBaseLink } from '../../config';
import { validateShareUrl } from './shareUrl';

/**
 * The path is given without a leading slash, since the base link ends with one.
 */
const own = (path: string) => shareBaseLink + path;

// The part up to the first slash of the path has 23 bytes, so 4073 more make exactly 4096; the
// refused case below has one more.
it.each([
  ['a public address', 'https://jp.example.com'],
  ['capitals', 'HTTPS://JP.Example.COM/a'],
  ['an address with a harmless query', 'https://jp.example.com/word?id=5&from=app#top'],
  ['an encoded title', 'https://jp.example.com/%E6%97%A5%E6%9C%AC?q=%E8%AF%8D'],
  ['4096 bytes', `https://jp.example.com/${'a'.repeat(4073)}`],
  ['the own web site', own('')],
  ['a page of it', own('h5/article?id=3')],
  ['the short link of something to listen to', own('listen-share.html?code=0123456789abcdef')],
])('shares %s', (_name, url) => {
  // Blanks around the address are trimmed, but capitals and encoded characters come back
  // unchanged.
  expect(validateShareUrl(` ${url} `)).toBe(url);
});

// Encoding must not hide anything: "%252e%252e" turns into "%2e%2e" and then "..". A code in the
// query is refused here, yet accepted above for the own short link, where it has 16 characters;
// the last row has 15.
it.each([
  ['no text', 5],
  ['another scheme', 'http://jp.example.com/'],
  ['a host without a dot', 'https://intranet/'],
  ['a host of the house', 'https://nas.local/'],
  ['an address in numbers', 'https://127.0.0.1/'],
  ['a port', 'https://jp.example.com:8443/'],
  ['a user', 'https://user@jp.example.com/'],
  ['blanks', 'https://jp.example.com/a b'],
  ['half a character', 'https://jp.example.com/\ud83d'],
  ['more than 4096 bytes', `https://jp.example.com/${'a'.repeat(4074)}`],
  ['a way up', 'https://jp.example.com/a/../b'],
  ['a way up that is encoded twice', 'https://jp.example.com/%252e%252e/b'],
  ['an encoded slash', 'https://jp.example.com/a%2Fb'],
  ['a stray percent sign', 'https://jp.example.com/100%'],
  ['a token', 'https://jp.example.com/?access_token=1'],
  ['a session', 'https://jp.example.com/?a=1;my-Session.ID=1'],
  ['a key', 'https://jp.example.com/?x-api-key=1'],
  ['a login code', 'https://jp.example.com/?code=1'],
  ['a token in the fragment', 'https://jp.example.com/#{"user":{"jwt":1}}'],
  [
    'a token in an encoded address',
    `https://jp.example.com/?to=${encodeURIComponent(encodeURIComponent('/?token=1'))}`,
  ],
  ['too many layers', 'https://jp.example.com/?q=%252525252541'],
  ['an address with a user in the query', 'https://jp.example.com/?to=https://me@jp.example.com'],
  ['other pages of the own host', own('api/user/index')],
  ['the short link of another house', 'https://jp.example.com/listen-share.html?code=0123456789abcdef'],
  ['a short link that is none', own('listen-share.html?code=0123456789abcde')],
])('does not share %s', (_name, url) => {
  expect(validateShareUrl(url)).toBe('');
});
