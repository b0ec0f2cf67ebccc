/**
 * Thrown where a request cannot be granted. It reaches the app as HTTP 200 with `code` 0 and this `msg`, which the app's tables turn
 * into a sentence; another status hides the text from most pages.
 */
export class Refusal extends Error {
  constructor(
    readonly msg: string,
    readonly data: unknown = null,
    readonly code = 0,
    readonly status = 200,
  ) {
    super(msg);
  }
}

/** The login is missing, expired or was ended elsewhere: the app goes back to its login page. */
export const loggedOut = (msg = '请先登录', status = 200): Refusal => new Refusal(msg, null, 401, status);

/** A refusal that pages tell apart by its code, which some look for in `msg`, some in `data.error` and some in `data.code`. */
export const codedRefusal = (code: string, details: object = {}): Refusal =>
  new Refusal(code, { error: code, code, ...details });
