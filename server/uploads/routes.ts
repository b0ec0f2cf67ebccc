/*
 * Takes uploads in over HTTP and gives the kept files out again. The post route streams the one
 * file of a form through `contentOf` into `uploads.keep` and answers with its address, both bare
 * and with the origin before it. `serveUploads` hands out the same folder under `/uploads/`, where
 * `uploads` is asked whether a path is withheld.
 */
import { mkdirSync } from 'node:fs';
import { extname, posix } from 'node:path';
import multipart from '@fastify/multipart';
import serveFiles from '@fastify/static';
import type { UploadedFile } from '../../contract/upload';
import { originOf } from '../http/origin';
import type { App, Routes } from '../http/routes';
import type { House } from '../house';
import { Refusal } from '../http/refusal';
import { fileTypes, type FileExtension } from './fileType';
import { MAX_UPLOAD_BYTES } from './uploads';

export const uploadRoutes: Routes = (api, { uploads, settings }) => {
  // One byte more than the largest size, so that a file just over it still arrives whole and is
  // refused by the size check in `keep`.
  api.register(multipart, { limits: { files: 1, fileSize: MAX_UPLOAD_BYTES + 1, fields: 20, fieldSize: 10_000 } });

  api.post(
    '/common/upload',
    { config: { loggedOutStatus: 401 }, bodyLimit: MAX_UPLOAD_BYTES + 1_048_576 },
    async (request): Promise<UploadedFile> => {
      // A malformed form holds no file.
      const part = await request.file().catch(() => undefined);
      if (!part) throw new Refusal('请选择文件');
      const { id, path, width, height } = await uploads.keep(request.learner.id, contentOf(part.file));
      return { id, url: path, fullurl: originOf(settings, request) + path, width, height };
    },
  );
};

/** A file that breaks off is no failure of the server: phones lose their connection every day. */
export async function* contentOf(file: AsyncIterable<Buffer>): AsyncGenerator<Buffer> {
  try {
    // Only a failure of the source lands in the catch. When the writer fails it closes this
    // generator instead, so a full disk stays an error of the server.
    yield* file;
  } catch {
    throw new Refusal('文件没有传完，请重试');
  }
}

/** Uploaded files, with byte ranges, each under the one type that its content had when it came. */
export function serveUploads(app: App, { uploads }: House): void {
  mkdirSync(uploads.folder, { recursive: true });
  app.register(serveFiles, {
    root: uploads.folder,
    prefix: '/uploads/',
    decorateReply: false,
    index: false,
    allowedPath: (path) => !uploads.isWithheld(posix.join('/uploads', path)),
    immutable: true,
    maxAge: '1y',
    setHeaders(reply, file) {
      // `.png` becomes `png`. A draft has no extension, finds no type and goes out as plain bytes.
      const type = fileTypes[extname(file).slice(1) as FileExtension];
      reply.setHeader('content-type', type?.mime ?? 'application/octet-stream');
      reply.setHeader('x-content-type-options', 'nosniff');
      reply.setHeader('content-security-policy', "default-src 'none'; sandbox");
    },
  });
}
