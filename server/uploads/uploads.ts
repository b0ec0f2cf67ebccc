import { randomBytes } from 'node:crypto';
import { mkdir, open, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { businessDay, seconds, type Clock } from '../clock';
import type { Db } from '../database/database';
import { Refusal } from '../http/refusal';
import { inWorkroom } from '../workroom/workroom';
import { extensionOf, fileTypes, holdsUpBrowsers, imageSize, MAX_PIXELS, type FileKind } from './fileType';
import { isInUse } from './uses';

export interface Attachment {
  id: number;
  /** Address below the origin: `/uploads/20261226/<32 hexadecimal digits>.png`. */
  path: string;
  kind: FileKind;
  bytes: number;
  width: number;
  height: number;
}

const COLUMNS = 'id, path, kind, bytes, width, height';

const MEGABYTE = 1_048_576;
const MAX_BYTES = { image: 10 * MEGABYTE, audio: 20 * MEGABYTE } as const satisfies Record<FileKind, number>;
export const MAX_UPLOAD_BYTES = Math.max(...Object.values(MAX_BYTES));

/** A GIF may have thousands of frames. */
const MAX_GIF_PIXELS = 2_100_000;

/** Of all files of one learner together: hundreds of photos, or thousands of recordings. */
const MAX_STORED_BYTES = 200 * MEGABYTE;
/** No file takes less of the disk. */
const BLOCK_BYTES = 4096;

export class Uploads {
  readonly folder: string;
  readonly #measuring = new Map<number, Promise<number>>();

  constructor(
    private readonly db: Db,
    private readonly clock: Clock,
    dataFolder: string,
  ) {
    this.folder = join(dataFolder, 'uploads');
  }

  /** Writes the file down as it comes: many large ones at once would fill the memory. */
  async keep(userId: number, content: Buffer | AsyncIterable<Buffer>): Promise<Attachment> {
    const draft = join(this.folder, randomBytes(16).toString('hex'));
    try {
      // On the disk before anybody is told that it is kept: a power cut would leave an empty file.
      await writeFile(draft, content, { flush: true });
      return await this.#accept(userId, draft);
    } finally {
      await rm(draft, { force: true });
    }
  }

  async #accept(userId: number, draft: string): Promise<Attachment> {
    const { head, bytes } = await beginningOf(draft);
    const extension = extensionOf(head);
    if (!extension) throw new Refusal('不支持的文件格式');
    const { kind } = fileTypes[extension];
    if (bytes > MAX_BYTES[kind]) throw new Refusal('文件过大，请重新选择');

    const name = `${businessDay(this.clock).replaceAll('-', '')}/${randomBytes(16).toString('hex')}.${extension}`;
    const place = join(this.folder, name);
    await mkdir(dirname(place), { recursive: true });
    const path = `/uploads/${name}`;
    const { width, height } = imageSize(head, extension);
    if (kind === 'image' && width * height === 0) throw new Refusal('图片已损坏，请重新选择');
    if (width * height > (extension === 'gif' ? MAX_GIF_PIXELS : MAX_PIXELS))
      throw new Refusal('图片尺寸过大，请重新选择');
    if (holdsUpBrowsers(head, extension)) throw new Refusal('不支持的文件格式');
    // No waiting between this look and the row: of several files at once, each must see those before it.
    const stored = this.db
      .prepare<[number, number], number>('SELECT TOTAL(MAX(bytes, ?)) FROM attachment WHERE user_id = ?')
      .pluck();
    if (stored.get(BLOCK_BYTES, userId)! + bytes > MAX_STORED_BYTES)
      throw new Refusal('上传空间已满，请先删除一些图片或录音');
    const { lastInsertRowid } = this.db
      .prepare(
        `INSERT INTO attachment (user_id, path, kind, bytes, width, height, createtime) VALUES (?, ?, ?, ?, ?, ?, ?)`,
      )
      .run(userId, path, kind, bytes, width, height, seconds(this.clock));
    await rename(draft, place);
    return { id: Number(lastInsertRowid), path, kind, bytes, width, height };
  }

  /** The learner's own file with this id; what others uploaded doesn't exist for them. */
  own(userId: number, id: number): Attachment | undefined {
    return this.db
      .prepare<unknown[], Attachment>(`SELECT ${COLUMNS} FROM attachment WHERE id = ? AND user_id = ?`)
      .get(id, userId);
  }

  /** As `own`, by an address that came back from the app, with or without the origin. */
  ownByUrl(userId: number, url: string): Attachment | undefined {
    const path = /^(?:https?:\/\/[^/]+)?\/?(uploads\/[\w./-]+)$/i.exec(url)?.[1];
    return this.db
      .prepare<unknown[], Attachment>(`SELECT ${COLUMNS} FROM attachment WHERE path = ? AND user_id = ?`)
      .get(`/${path}`, userId);
  }

  /** The paths of pictures whose addresses came joined with commas. Refuses too many, and any that is not the learner's own. */
  ownPictures(userId: number, addresses: string, most: number): string[] {
    const urls = addresses.split(',').filter((address) => address.trim() !== '');
    if (urls.length > most) throw new Refusal(`最多 ${most} 张图片`);
    return urls.map((address) => {
      const image = this.ownByUrl(userId, address.trim());
      if (image?.kind !== 'image') throw new Refusal('图片无效，请重新选择');
      return image.path;
    });
  }

  /** Removes the learner's own file for good, unless something still shows it. */
  async discard(userId: number, id: number): Promise<void> {
    const file = this.own(userId, id);
    if (!file || isInUse(this.db, userId, file.path)) return;
    this.db.prepare('DELETE FROM attachment WHERE id = ?').run(id);
    await rm(this.placeOf(file), { force: true });
  }

  /** As `discard`, by the addresses that something has ceased to show. */
  async release(userId: number, urls: string[]): Promise<void> {
    for (const url of urls) await this.discard(userId, this.ownByUrl(userId, url)?.id ?? 0);
  }

  /** Seconds; 0 for a file that is no sound. */
  lengthOf(userId: number, file: Attachment): Promise<number> {
    const measuring =
      this.#measuring.get(file.id) ?? this.#measure(userId, file).finally(() => this.#measuring.delete(file.id));
    this.#measuring.set(file.id, measuring);
    return measuring;
  }

  /** Once for each sound, which never changes. Where none was found before, the disk may have failed: a file without any is soon looked at again. */
  async #measure(userId: number, file: Attachment): Promise<number> {
    if (file.kind !== 'audio') return 0;
    const known = this.db.prepare<[number], number | null>('SELECT seconds FROM attachment WHERE id = ?').pluck();
    const length = known.get(file.id) || (await inWorkroom(userId, 'soundLength', this.placeOf(file)));
    this.db.prepare('UPDATE attachment SET seconds = ? WHERE id = ?').run(length, file.id);
    return length;
  }

  /** Its post is taken down: its address answers nobody. */
  isWithheld(path: string): boolean {
    return this.db.prepare('SELECT 1 FROM attachment WHERE path = ? AND withheld').get(path) !== undefined;
  }

  /** Where the file lies on this machine. */
  placeOf({ path }: Pick<Attachment, 'path'>): string {
    return join(this.folder, path.replace(/^\/uploads\//, ''));
  }
}

/** Enough of a file to know its type, and all of a picture: a camera may put anything before its size. */
async function beginningOf(path: string): Promise<{ head: Buffer; bytes: number }> {
  const file = await open(path);
  try {
    const { size: bytes } = await file.stat();
    // Only what was read of it is looked at: to blank ten megabytes first would hold up others.
    const { buffer, bytesRead } = await file.read(Buffer.allocUnsafe(Math.min(bytes, MAX_BYTES.image)));
    return { head: buffer.subarray(0, bytesRead), bytes };
  } finally {
    await file.close();
  }
}
