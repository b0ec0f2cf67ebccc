/*
 * Checks how a record becomes an address: which stored file is chosen, how its version is added,
 * and when the server's speech is used instead.
 */
import { expect, test } from 'vitest';
import {
  exampleAudioUrl,
  storedWordAudioUrl,
  ttsWordAudioUrl,
  wordAudioUrl,
  type WordAudioSource,
} from './wordAudioUrl';

/**
 * Has a port and a path on purpose: stored files resolve against the origin alone, while speech
 * keeps `/api`.
 */
const base = 'https://api.test:8443/api/';
const speech = 'https://api.test:8443/api/speech/word?text=%E7%8A%AC';

// A blank name is skipped for the next one, an old `v` is replaced in place, a fragment stays
// last, and a signed address gets no version.
test.each<[record: WordAudioSource, url: string]>([
  [{}, ''],
  [{ audio_url: ' ', audioUrl: '/a.mp3' }, 'https://api.test:8443/a.mp3'],
  [{ audio_url: '/uploads/a.mp3', audio_version: 3 }, 'https://api.test:8443/uploads/a.mp3?v=3'],
  [{ audioUrl: '//cdn.test/a.mp3?x=1&v=2&y=3#t=1', audioVersion: '4' }, 'https://cdn.test/a.mp3?x=1&v=4&y=3#t=1'],
  [{ audio_attachment: 'http://cdn.test/a.mp3?x=1#t', audio_version: 5 }, 'http://cdn.test/a.mp3?x=1&v=5#t'],
  [{ audio_url: 'https://cdn.test/a.mp3?Signature=abc', audio_version: 5 }, 'https://cdn.test/a.mp3?Signature=abc'],
])('the stored sound of %j is found at %s', (record, url) => {
  expect(storedWordAudioUrl(record, base)).toBe(url);
});

// An unusable id and the marker for an unknown pitch are left out, but a pitch of 0 is a real
// value and stays.
test.each<[url: string, details: Parameters<typeof ttsWordAudioUrl>]>([
  [speech, [' 犬 ', base, 0, { pitch: '待确认', entryPosId: 1.5 }]],
  [`${speech}&entry_id=12&entry_pos_id=7&pitch=0`, ['犬', base, '12', { entryPosId: 7, pitch: 0 }]],
  ['', [' ', base]],
  ['', ['犬', '']],
])('the spoken sound is found at "%s"', (url, details) => {
  expect(ttsWordAudioUrl(...details)).toBe(url);
});

test('an entry is spoken in its own reading, other words sound from their file when they have one', () => {
  const stored = { audio_url: '/a.mp3', accent: '1', activePosId: 7 };
  // `activePosId` and `accent` fill in for the missing `entry_pos_id` and `pitch`.
  expect(wordAudioUrl({ ...stored, entry_id: 12 }, '犬', base)).toBe(`${speech}&entry_id=12&entry_pos_id=7&pitch=1`);
  expect(wordAudioUrl(stored, '犬', base)).toBe('https://api.test:8443/a.mp3');
  expect(wordAudioUrl({ accent: '1' }, '犬', base)).toBe(`${speech}&pitch=1`);
});

test('an example sounds from its file, else it is spoken as it stands', () => {
  expect(exampleAudioUrl({ audio_url: '/e.mp3', entry_id: 12 }, '犬', base)).toBe('https://api.test:8443/e.mp3');
  // The entry and pitch describe a headword, so they are not sent for a sentence.
  expect(exampleAudioUrl({ entry_id: 12, pitch: 1 }, '犬', base)).toBe(speech);
});
