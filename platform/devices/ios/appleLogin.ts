/*
 * Hands the nonce to the identity service and turns the promise into callbacks, with the token for
 * `success` and the failure's text for `fail`.
 */
import { failureText } from '../../failure';
import { askIdentityService } from '../identityService';

/** The plugin for Sign in with Apple. */
export const appleLogin = {
  requestAppleAuthorizationByJs(nonce: string, success: (token: string) => void, fail: (code: string) => void): void {
    askIdentityService('apple/authorize', 'identity_token', { nonce }).then(
      ({ identity_token: token }) => success(token),
      (failure: unknown) => fail(failureText(failure)),
    );
  },
};
