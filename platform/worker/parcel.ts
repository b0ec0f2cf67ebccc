/** Many small files in one: a phone that fetched a thousand of them one by one would wait for each. */
export interface PackedFile {
  path: string;
  type: string;
  bytes: Uint8Array<ArrayBuffer>;
}

type Entry = [path: string, type: string, size: number];

/** The length of the list of files, before that list. */
const HEAD_BYTES = 4;

export function pack(files: readonly PackedFile[]): Uint8Array<ArrayBuffer> {
  const list = new TextEncoder().encode(
    JSON.stringify(files.map(({ path, type, bytes }): Entry => [path, type, bytes.length])),
  );
  const parts = [new Uint8Array(HEAD_BYTES), list, ...files.map(({ bytes }) => bytes)];
  const parcel = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0));
  let at = 0;
  for (const part of parts) {
    parcel.set(part, at);
    at += part.length;
  }
  new DataView(parcel.buffer).setUint32(0, list.length);
  return parcel;
}

export function unpack(parcel: ArrayBuffer): PackedFile[] {
  let at = HEAD_BYTES + new DataView(parcel).getUint32(0);
  const list = JSON.parse(new TextDecoder().decode(parcel.slice(HEAD_BYTES, at))) as Entry[];
  return list.map(([path, type, size]) => {
    const bytes = new Uint8Array(parcel, at, size);
    at += size;
    return { path, type, bytes };
  });
}
