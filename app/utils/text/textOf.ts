/** Any value as a text; nothing reads as an empty one, and so does a value that has no text. */
export function textOf(value: unknown): string {
  try {
    return value === undefined || value === null ? '' : String(value);
  } catch {
    return '';
  }
}
