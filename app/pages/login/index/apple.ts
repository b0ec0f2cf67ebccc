/*
 * Runs Sign in with Apple on the phone, from the server's challenge to the identity token. The
 * nonce read from the challenge goes to the native plugin, and the token it gives back is checked
 * for its form and length only. Failures are raised as AppleSignInError, whose code tells the
 * caller's error text which case it was.
 */
import type { AppleChallenge } from '../../../../contract/account';
import type { Device, NativeRuntime } from '../../../../platform/platform';
import { recordOf } from '../../../utils/records/fields';

/** What the app's own plugin for Sign in with Apple offers; its callbacks are good for one call. */
interface AppleLoginPlugin {
  requestAppleAuthorizationByJs(nonce: string, success: (token: unknown) => void, fail: (code: unknown) => void): void;
}

/** `code` is "1001" when the person called it off. */
class AppleSignInError extends Error {
  constructor(
    message: string,
    readonly code = message,
  ) {
    super(message);
  }
}

const FIRST_IOS_VERSION = 13;
const NONCE = /^[0-9a-f]{64}$/;
const IDENTITY_TOKEN = /^[\w-]+\.[\w-]+\.[\w-]+$/;
const MAX_TOKEN_LENGTH = 16_384;

export function isAppleSignInAvailable(device: Pick<Device, 'systemInfo'>): boolean {
  try {
    const { platform, osVersion, system } = device.systemInfo();
    // The first run of digits is the major version, so "iOS 17.2" gives 17. Without digits
    // Number(undefined) is NaN, and NaN >= 13 is false.
    return platform.toLowerCase() === 'ios' && Number(/\d+/.exec(osVersion || system)?.[0]) >= FIRST_IOS_VERSION;
  } catch {
    return false;
  }
}

export function readAppleChallenge(data: unknown): { challengeId: string; nonce: string } {
  const { challenge_id: challengeId, nonce } = recordOf<AppleChallenge>(data);
  if (typeof challengeId !== 'string' || !challengeId || typeof nonce !== 'string' || !NONCE.test(nonce)) {
    throw new AppleSignInError('invalid_apple_challenge');
  }
  return { challengeId, nonce };
}

/** Gives Apple's identity token for the nonce of a challenge. */
export async function requestAppleAuthorization(
  nonce: string,
  device: Pick<Device, 'systemInfo'>,
  native: NativeRuntime | undefined,
): Promise<string> {
  const plugin = native?.plugin?.('varnAppleLogin') as AppleLoginPlugin | undefined;
  if (!isAppleSignInAvailable(device) || !plugin) throw new AppleSignInError('apple_unavailable');
  if (!NONCE.test(nonce)) throw new AppleSignInError('apple_invalid_challenge');

  const token = await new Promise<unknown>((resolve, reject) => {
    // A numeric 1001 becomes "1001", the form callers compare with. A missing code becomes an
    // empty string, which, unlike undefined, does not fall back to the message.
    const fail = (code: unknown) => reject(new AppleSignInError('apple_authorization_failed', String(code ?? '')));
    try {
      plugin.requestAppleAuthorizationByJs(nonce, resolve, fail);
    } catch {
      // A plugin that throws at once ends in the same error type as one that calls back with a
      // failure.
      fail('');
    }
  });
  if (typeof token !== 'string' || token.length > MAX_TOKEN_LENGTH || !IDENTITY_TOKEN.test(token)) {
    throw new AppleSignInError('apple_invalid_identity_token');
  }
  return token;
}
