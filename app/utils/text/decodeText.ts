/** Takes the percent-encoding of a page's query value off; a text with a stray "%" is taken as it is. */
export function decodeText(value: string | undefined): string {
  try {
    return decodeURIComponent(value ?? '');
  } catch {
    return value ?? '';
  }
}
