import { refusalText, serverErrorMessage } from '../../api/request/serverErrors';

/** Why the server refused, for a page that shows this itself: a message would lie over it. Empty for any other failure. */
export function refusalSentence(failure: unknown): string {
  const said = refusalText(failure);
  return said && serverErrorMessage(said);
}
