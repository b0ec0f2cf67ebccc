import type { ProposedWord } from '../../../../contract/dictionary';
import { platform } from '../../../../platform/current';
import { readToken } from '../../login/storedLogin';
import { type FieldsOf, recordOf } from '../../records/fields';
import { dropOldest } from '../../storage/dropOldest';
import type { TipFields } from '../memoryTip';

/** An entry that the AI proposed and the dictionary does not hold. */
export type ProposedEntry = FieldsOf<ProposedWord> & TipFields;

const MAX_PREVIEWS = 40;
const LIFETIME_MS = 15 * 60_000;

/** In order of registration. */
const previews = new Map<string, { proposed: ProposedEntry; identity: string; expires: number }>();
let lastIdentity: string | null = null;
let counter = 0;

/** Who looks words up: the stored token. Proposals made for another login are forgotten here. */
export function currentLookupIdentity(storage = platform.storage): string {
  const identity = readToken(storage);
  if (identity !== lastIdentity) {
    previews.clear();
    lastIdentity = identity;
  }
  return identity;
}

/** Gives the key under which the word card finds the proposal; empty when there is no word in it or it belongs to another login. */
export function registerAiPreview(word: unknown, identity?: string, storage = platform.storage): string {
  const current = currentLookupIdentity(storage);
  const proposed: ProposedEntry = recordOf(word);
  if (!recordOf<ProposedWord['entry']>(proposed.entry).headword || (identity ?? current) !== current) return '';

  const now = Date.now();
  for (const [key, { expires }] of previews) {
    if (expires <= now) previews.delete(key);
  }
  counter += 1;
  const key = [now.toString(36), counter.toString(36), Math.random().toString(36).slice(2)].join('-');
  previews.set(key, { proposed, identity: current, expires: now + LIFETIME_MS });
  dropOldest(previews, MAX_PREVIEWS);
  return key;
}

/** As often as it is asked for, until it expires. */
export function readAiPreview(key: unknown, storage = platform.storage): ProposedEntry | null {
  const identity = currentLookupIdentity(storage);
  const preview = previews.get(String(key));
  if (preview?.identity === identity && preview.expires > Date.now()) return preview.proposed;
  previews.delete(String(key));
  return null;
}
