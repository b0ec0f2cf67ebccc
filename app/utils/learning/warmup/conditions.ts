import { platform } from '../../../../platform/current';
import type { KeyValueStore } from '../../../../platform/platform';
import {
  getLearningIdentity,
  isLearningIdentityCurrent,
  type LearningIdentity,
  readSelectedWorkbookId,
} from '../learningIdentity';

/** When the next round may be prepared in the background: never so that it competes with the learner's own requests. */
export const prewarm = {
  foreground: true,
  /** A step that was begun under an older one stops. */
  revision: 0,
};

const verification = { required: false, key: '' };

const accountIdentityKey = (storage: KeyValueStore): string => {
  const { account, auth, loginEpoch } = getLearningIdentity(storage);
  return JSON.stringify([account, auth, loginEpoch]);
};

/** From now on the stored login counts only after the server has confirmed it, by a login or a refresh of the user record. */
export function requireIdentityVerification(): void {
  verification.required = true;
  verification.key = '';
}

/** `false` when the storage could not be read. */
export function markIdentityVerified(storage: KeyValueStore): boolean {
  try {
    verification.key = accountIdentityKey(storage);
    return true;
  } catch {
    return false;
  }
}

export function isIdentityVerified(storage: KeyValueStore): boolean {
  return !verification.required || verification.key === accountIdentityKey(storage);
}

export const isLearningPrewarmForeground = (): boolean => prewarm.foreground;

export const mayWarmUp = (storage: KeyValueStore): boolean => prewarm.foreground && isIdentityVerified(storage);

export const isClassicLearningPageOpen = (): boolean =>
  platform.nav.pages().some(({ route }) => route === 'pages/learn/classic' || route === 'pages/learn/exercise');

/** No other book was chosen on this device. */
export const isSelectedWorkbook = (storage: KeyValueStore, workbookId: number): boolean =>
  [0, workbookId].includes(readSelectedWorkbookId(storage));

/** What every step of a warm-up asks before a request and after its answer. */
export const mayWarmUpFor = (storage: KeyValueStore, identity: LearningIdentity): boolean =>
  mayWarmUp(storage) &&
  isLearningIdentityCurrent(identity, storage) &&
  isSelectedWorkbook(storage, identity.workbookId) &&
  !isClassicLearningPageOpen();

/** What has failed is left alone for so long. */
export const RETRY_AFTER_MS = 30_000;
