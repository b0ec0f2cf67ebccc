/** The bytes of a text; `null` for one that has none, such as half of a character that takes two units. */
export function utf8Bytes(text: string): Uint8Array | null {
  try {
    // The encoder would quietly put another character in place of the half.
    encodeURIComponent(text);
    return new TextEncoder().encode(text);
  } catch {
    return null;
  }
}
