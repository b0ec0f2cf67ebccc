import { platform as currentPlatform } from '../../platform/current';
import type { KeyValueStore, Platform } from '../../platform/platform';
import { safeSetStorage } from './storage/safeStorage';

/** Another version asks everybody again. */
export const privacyConsentVersion = '20261029-sdk-disclosure-v1';
const CONSENT_KEY = 'app_privacy_consent_version';

type Consenting = Pick<Platform, 'storage' | 'nav'>;

/** The one open question: whoever needs an answer waits for the same one. */
let pendingConsentGate: { answer: Promise<boolean>; complete(consents: boolean): void } | null = null;

/** Called each time the person accepts. */
export const privacyConsentListeners = new Set<() => void>();

export function hasPrivacyConsent(storage: KeyValueStore = currentPlatform.storage): boolean {
  try {
    const stored = storage.get(CONSENT_KEY);
    if (stored === privacyConsentVersion) return true;
    // An Android phone asks by itself before the app's first start; that answer counts as long as no older version was accepted.
    const native = currentPlatform.native;
    if (stored || native?.os !== 'Android' || !native.privacyPromptAccepted?.()) return false;
    storage.set(CONSENT_KEY, privacyConsentVersion);
    return storage.get(CONSENT_KEY) === privacyConsentVersion;
  } catch {
    return false;
  }
}

/** Opens the consent page where needed, and waits for the person's answer. */
export function ensurePrivacyConsent(platform: Consenting = currentPlatform): Promise<boolean> {
  if (hasPrivacyConsent(platform.storage)) return Promise.resolve(true);
  if (pendingConsentGate) return pendingConsentGate.answer;

  let complete: (consents: boolean) => void = () => {};
  const answer = new Promise<boolean>((resolve) => (complete = resolve));
  const gate = { answer, complete };
  pendingConsentGate = gate;
  platform.nav.relaunch('/pages/privacy-consent/index').catch(() => {
    if (pendingConsentGate === gate) closeGate(false);
  });
  return answer;
}

function closeGate(consents: boolean): void {
  const gate = pendingConsentGate;
  pendingConsentGate = null;
  gate?.complete(consents);
}

/** `false` when the answer could not be kept. */
export function acceptPrivacyConsent(platform: Consenting = currentPlatform): boolean {
  if (!safeSetStorage(platform.storage, CONSENT_KEY, privacyConsentVersion)) return false;
  if (!hasPrivacyConsent(platform.storage)) return false;
  closeGate(true);
  for (const listener of privacyConsentListeners) {
    try {
      listener();
    } catch (error) {
      console.error('[privacyConsent] a listener failed', error);
    }
  }
  return true;
}

export function declinePrivacyConsent(): void {
  closeGate(false);
}
