import { failureText } from '../../../platform/failure';

/** Phones say "auth deny", "permission_denied" and the like. */
export const isPermissionDenial = (failure: unknown): boolean =>
  /(auth|permission).*(deny|denied|reject)/i.test(failureText(failure));
