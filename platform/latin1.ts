/** Bytes as the text of their numbers, which is what `btoa` and `atob` speak. */
export function latin1Text(bytes: Uint8Array): string {
  const PART = 8192; // A call takes only so many arguments.
  let text = '';
  for (let at = 0; at < bytes.length; at += PART) {
    // Ten times as fast as spreading them.
    text += Reflect.apply(String.fromCharCode, null, bytes.subarray(at, at + PART)) as string;
  }
  return text;
}

export function latin1Bytes(text: string): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(text.length);
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at);
  return bytes;
}
