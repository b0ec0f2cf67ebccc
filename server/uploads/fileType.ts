export type FileKind = 'image' | 'audio';

interface FileType {
  kind: FileKind;
  mime: string;
  is(head: Buffer): boolean;
}

const ascii = (head: Buffer, start: number, text: string): boolean =>
  head.toString('latin1', start, start + text.length) === text;

/** Everything that a learner may upload, by the extension that the file gets here. What the sender calls a file counts for nothing. */
export const fileTypes = {
  png: { kind: 'image', mime: 'image/png', is: (head) => ascii(head, 0, '\x89PNG\r\n\x1a\n') },
  jpg: { kind: 'image', mime: 'image/jpeg', is: (head) => ascii(head, 0, '\xff\xd8\xff') },
  gif: { kind: 'image', mime: 'image/gif', is: (head) => ascii(head, 0, 'GIF87a') || ascii(head, 0, 'GIF89a') },
  webp: { kind: 'image', mime: 'image/webp', is: (head) => ascii(head, 0, 'RIFF') && ascii(head, 8, 'WEBP') },
  wav: { kind: 'audio', mime: 'audio/wav', is: (head) => ascii(head, 0, 'RIFF') && ascii(head, 8, 'WAVE') },
  webm: { kind: 'audio', mime: 'audio/webm', is: (head) => ascii(head, 0, '\x1a\x45\xdf\xa3') },
  ogg: { kind: 'audio', mime: 'audio/ogg', is: (head) => ascii(head, 0, 'OggS') },
  // Pictures of new phones come in the same box: HEIC and AVIF.
  m4a: {
    kind: 'audio',
    mime: 'audio/mp4',
    is: (head) => ascii(head, 4, 'ftyp') && !/^(?:hei|hev|mif|msf|avi)/.test(head.toString('latin1', 8, 12)),
  },
  // An ID3 tag, or at once the first frame: eleven set bits and a layer that is not the reserved one.
  mp3: {
    kind: 'audio',
    mime: 'audio/mpeg',
    is: (head) => ascii(head, 0, 'ID3') || (head[0] === 0xff && (head[1]! & 0xe0) === 0xe0 && (head[1]! & 0x06) !== 0),
  },
} as const satisfies Record<string, FileType>;

export type FileExtension = keyof typeof fileTypes;

export function extensionOf(file: Buffer): FileExtension | undefined {
  if (file.length < 12) return undefined;
  return (Object.keys(fileTypes) as FileExtension[]).find((extension) => fileTypes[extension].is(file));
}

/** Every browser that shows a picture unpacks it whole: one of a few kilobytes may take gigabytes there. */
export const MAX_PIXELS = 20_000_000;
/** A photo has about ten, and a film behind it brings up to two hundred by chance. */
const MOST_SCANS = 250;
/** Of a GIF: as many take half a second. */
const MOST_FRAMES = 10_000;
/** Of a PNG that moves: the length of its part, and the name. */
const MOVES = Buffer.from('\0\0\0\x08acTL', 'latin1');

/**
 * Small pictures at which a browser stands still for a minute, or runs out of memory. No camera writes them. A PNG or WebP that moves is refused as a
 * whole: who wants to send one has a GIF, whose frames are easily counted.
 *
 * Ten megabytes take some hundredths of a second at the worst, so this is no job for the workroom.
 */
export function holdsUpBrowsers(file: Buffer, extension: FileExtension): boolean {
  if (extension === 'png') return file.includes(MOVES);
  if (extension === 'webp') return ascii(file, 12, 'VP8X') && (file[20]! & 0x02) !== 0;
  if (extension === 'gif') return isEndlessGif(file);
  return extension === 'jpg' && isEndlessJpeg(file);
}

function isEndlessGif(file: Buffer): boolean {
  let frames = 0;
  for (let at = 1; at < file.length; at += 1) if (file[at] === 0xf9 && file[at - 1] === 0x21) frames += 1;
  return frames > MOST_FRAMES;
}

/** Some phones put a second picture behind the photo, with its light. Browsers unpack it, too, and it may claim any size. */
function isEndlessJpeg(file: Buffer): boolean {
  let scans = 0;
  for (let at = 0; at + 9 < file.length; at += 1) {
    if (file[at] !== 0xff) continue;
    const marker = file[at + 1]!;
    if (marker === 0xda) scans += 1;
    // A frame header has its length, eight bits a colour, height, width and the number of colours.
    const hasLength = file[at + 2] === 0 && file[at + 3] === 8 + 3 * file[at + 9]!;
    const isFrame = (marker & 0xf0) === 0xc0 && hasLength && file[at + 4] === 8;
    const isHuge = isFrame && file.readUInt16BE(at + 5) * file.readUInt16BE(at + 7) > MAX_PIXELS;
    if (scans > MOST_SCANS || isHuge) return true;
  }
  return false;
}

interface ImageSize {
  width: number;
  height: number;
}

/** Size of a picture from its header; zeros where the header doesn't tell. */
export function imageSize(file: Buffer, extension: FileExtension): ImageSize {
  try {
    return sizeReaders[extension]?.(file) ?? { width: 0, height: 0 };
  } catch {
    // A header that ends too early, or never.
    return { width: 0, height: 0 };
  }
}

const colourTableBytes = (flags: number): number => (flags & 0x80 ? 3 * 2 ** ((flags & 0x07) + 1) : 0);

/** Cameras and editors put some dozens of parts before the picture itself, and a long remark in a GIF has hundreds. */
const MOST_PARTS = 10_000;

/** To be called at each part. A file of millions ends there. */
function partCounter(): () => void {
  let parts = 0;
  return () => {
    parts += 1;
    if (parts > MOST_PARTS) throw new Error('No picture has so many parts');
  };
}

const sizeReaders: Partial<Record<FileExtension, (file: Buffer) => ImageSize | undefined>> = {
  png: (file) =>
    ascii(file, 12, 'IHDR') ? { width: file.readUInt32BE(16), height: file.readUInt32BE(20) } : undefined,
  gif: (file) => {
    // Browsers make the picture as large as its first frame, whatever the header says.
    let at = 13 + colourTableBytes(file.readUInt8(10));
    const countPart = partCounter();
    for (; file.readUInt8(at) === 0x21; at += 1) {
      countPart();
      for (at += 2; file.readUInt8(at) > 0; at += 1 + file.readUInt8(at)) countPart();
    }
    if (file[at] !== 0x2c) return undefined;
    const side = (screen: number, frame: number) =>
      Math.max(file.readUInt16LE(screen), file.readUInt16LE(at + frame) + file.readUInt16LE(at + frame + 4));
    return { width: side(6, 1), height: side(8, 3) };
  },
  jpg: (file) => {
    // Segment after segment, up to the frame header: C0 to CF, but for the tables C4, C8 and CC.
    const countPart = partCounter();
    for (let at = 2; file[at] === 0xff;) {
      countPart();
      const marker = file[at + 1]!;
      // None of these may come before the frame, and some have no length to step over.
      if (marker < 0xc0 || (marker >= 0xd0 && marker <= 0xda)) return undefined;
      if (marker < 0xd0 && ![0xc4, 0xc8, 0xcc].includes(marker)) {
        return { width: file.readUInt16BE(at + 7), height: file.readUInt16BE(at + 5) };
      }
      // A marker may be padded with as many FF as its writer likes.
      at += marker === 0xff ? 1 : 2 + file.readUInt16BE(at + 2);
    }
    return undefined;
  },
  webp: (file) => {
    const format = file.toString('latin1', 12, 16);
    if (format === 'VP8X') return { width: file.readUIntLE(24, 3) + 1, height: file.readUIntLE(27, 3) + 1 };
    if (format === 'VP8L') {
      const bits = file.readUInt32LE(21);
      return { width: (bits & 0x3fff) + 1, height: ((bits >>> 14) & 0x3fff) + 1 };
    }
    return { width: file.readUInt16LE(26) & 0x3fff, height: file.readUInt16LE(28) & 0x3fff };
  },
};
