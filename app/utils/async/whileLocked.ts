/**
 * Sends once, however often the button is tapped: `page[flag]` is true until `send` has ended, and a call in that time does nothing. Where the
 * page leaves after a success, `send` answers "leaving", and the button stays locked.
 */
export async function whileLocked<Flag extends string>(
  page: Record<NoInfer<Flag>, boolean>,
  flag: Flag,
  send: () => Promise<'leaving' | undefined | void>,
): Promise<void> {
  if (page[flag]) return;
  page[flag] = true;
  let leaving = false;
  try {
    leaving = (await send()) === 'leaving';
  } finally {
    page[flag] = leaving;
  }
}
