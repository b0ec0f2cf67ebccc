import type { KeyValueStore } from '../../../platform/platform';
import type { WorkbookApi } from '../../api/workbookApi';
import { getLearningIdentity } from './learningIdentity';

/**
 * What the app core tells the vocabulary side: who is verified, when the app is in front. Preparing the next learning round in the
 * background belongs to the learning engine and is not part of this build: `refreshLearningDashboard` answers that nothing was prepared.
 */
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

export function setLearningPrewarmForeground(_foreground: boolean): void {}

export function resetLearningPrewarm(_options: { preserveActivePreparation?: boolean } = {}): void {}

export async function refreshLearningDashboard(_api: WorkbookApi, _storage: KeyValueStore): Promise<boolean> {
  return false;
}
