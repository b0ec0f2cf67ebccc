/*
 * Holds files in a map from canonical path to content and time of change, which the file class,
 * the output stream and the direct `read` and `write` share. Bytes written through a stream stay
 * in this map. They reach the disk when the file is renamed, and content given to `write` goes
 * there directly. Reading a path without an entry gives empty content and no error.
 */
import type { AndroidClasses, ByteBuffer, JavaFile } from '../../androidSystem';
import { joinBytes, takeBytes } from './bytes';

/** Where files survive a restart. It takes its time, for which the app's calls on files do not wait. */
export interface Disk {
  write(path: string, content: Blob): void;
  remove(path: string): void;
}

const nowhere = new Uint8Array();

/** "_doc/" lies at the root of this phone's file system. */
const absolutePath = (path: string): string => `/${path.replace(/^\/|\/$/g, '')}`;
/**
 * The URL parser resolves dots and escapes spaces: "_doc/a/../my b.wav" becomes
 * "/_doc/my%20b.wav". Map keys have this form, so a lookup with a raw path could miss its file.
 */
const canonicalPath = (path: string): string => new URL(absolutePath(path), 'file:').pathname;

/** The files that were written since the start. */
export function createFiles(disk: Disk) {
  const files = new Map<string, { content: Uint8Array; changedAt: number }>();
  const change = (path: string, content: Uint8Array): void => void files.set(path, { content, changedAt: Date.now() });

  /** All finished files here are sounds. */
  function finish(path: string, content: Uint8Array): void {
    change(path, content);
    // The disk gets paths without the leading slash: "/_doc/a.wav" is written as "_doc/a.wav".
    disk.write(path.slice(1), new Blob([content as BlobPart], { type: 'audio/wav' }));
  }

  class File implements JavaFile {
    readonly #path: string;

    constructor(private readonly name: string) {
      this.#path = canonicalPath(name);
    }

    getAbsolutePath = () => absolutePath(this.name);
    getCanonicalPath = () => this.#path;
    exists = () => files.has(this.#path);
    isFile = () => files.has(this.#path);
    length = () => files.get(this.#path)?.content.length ?? 0;
    lastModified = () => files.get(this.#path)?.changedAt ?? 0;

    createNewFile(): boolean {
      if (this.exists()) return false;
      change(this.#path, nowhere);
      return true;
    }
    renameTo(target: JavaFile): boolean {
      const file = files.get(this.#path);
      if (!file) return false;
      // The old entry goes before the new one is set. In the other order, renaming a file to its
      // own path would delete it.
      files.delete(this.#path);
      finish(target.getCanonicalPath(), file.content);
      return true;
    }
    delete(): boolean {
      // The disk is asked even if the map has no entry, since it may hold the file from before the
      // start. The returned value speaks for the map alone.
      disk.remove(this.#path.slice(1));
      return files.delete(this.#path);
    }
  }

  class FileOutputStream {
    constructor(private readonly file: JavaFile) {}

    getChannel() {
      const path = this.file.getCanonicalPath();
      const write = (buffer: ByteBuffer): number => {
        const added = takeBytes(buffer);
        // Each write appends by building a new array from the old content and the added bytes.
        change(path, joinBytes(files.get(path)?.content ?? nowhere, added));
        return added.length;
      };
      return { write, force: () => {} };
    }
    close(): void {}
  }

  const classes: Pick<AndroidClasses, 'java.io.File' | 'java.io.FileOutputStream'> = {
    'java.io.File': File,
    'java.io.FileOutputStream': FileOutputStream,
  };
  return {
    classes,
    read: (path: string): Uint8Array => files.get(canonicalPath(path))?.content ?? nowhere,
    write: (path: string, content: Uint8Array): void => finish(canonicalPath(path), content),
    paths: () => [...files.keys()],
  };
}

export type AndroidFiles = ReturnType<typeof createFiles>;
