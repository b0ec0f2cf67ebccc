/** So long the server may take: a network that hangs must not hold up whoever asks. */
const PATIENCE_MS = 10_000;

/** The app's page as the server has it now. Nothing where it is out of reach, which says nothing about its build. */
export async function servedPage(): Promise<Document | undefined> {
  try {
    const page = await fetch(location.pathname, { cache: 'no-store', signal: AbortSignal.timeout(PATIENCE_MS) });
    return new DOMParser().parseFromString(await page.text(), 'text/html');
  } catch {
    return undefined;
  }
}
