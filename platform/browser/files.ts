import { PlatformFailure } from '../failure';
import type { ChooseImagesOptions, Files, ImageInfo } from '../platform';
import { blobOf, clear, keep, playableUrl, register, remove } from './fileStore';
import { compressed } from './photo';

/** After the window got its focus back, a chosen file may still be on its way, above all one from the camera. */
const CANCEL_DELAY_MS = 3000;

export function createFiles(): Files {
  return {
    chooseImages,
    async chooseFile({ extensions }) {
      const [file] = await pick('chooseFile', { accept: extensions.map((extension) => `.${extension}`).join() });
      if (!file) throw new PlatformFailure('chooseFile:fail cancel');
      return { path: register(file, file.name), name: file.name, size: file.size };
    },
    info: async (path) => ({ size: (await blobOf(path)).size }),
    remove,
    keep,
    clear,
    imageInfo,
    saveToAlbum,
  };
}

async function chooseImages({ count = 9, sourceType = ['album', 'camera'] }: ChooseImagesOptions = {}) {
  const onlyCamera = sourceType.length === 1 && sourceType[0] === 'camera';
  const files = await pick('chooseImage', {
    accept: 'image/*',
    multiple: count > 1 && !onlyCamera,
    ...(onlyCamera && { capture: 'environment' }),
  });
  const paths: string[] = [];
  // One after the other: an unpacked photo takes some fifty megabytes.
  for (const file of files.slice(0, count)) paths.push(register(await compressed(file), file.name));
  return { paths };
}

/** The browser's file chooser. Rejects when nothing was chosen. */
function pick(operation: string, options: { accept: string; multiple?: boolean; capture?: string }): Promise<File[]> {
  return new Promise((resolve, reject) => {
    if (navigator.userActivation?.isActive === false) {
      reject(new PlatformFailure(`${operation}:fail the browser wants a tap first`));
      return;
    }
    const input = Object.assign(document.createElement('input'), { type: 'file', hidden: true }, options);
    const settle = (): void => {
      removeEventListener('focus', awaitFile);
      input.remove();
      const files = [...(input.files ?? [])];
      if (files.length > 0) resolve(files);
      else reject(new PlatformFailure(`${operation}:fail cancel`));
    };
    // Older browsers have no event for a cancelled choice, but the window gets its focus back.
    const awaitFile = (): void => void setTimeout(settle, CANCEL_DELAY_MS);
    addEventListener('focus', awaitFile, { once: true });
    input.onchange = settle;
    input.oncancel = settle;
    // Some browsers tell only an input of the document.
    document.body.append(input);
    input.click();
  });
}

async function imageInfo(path: string): Promise<ImageInfo> {
  const image = new Image();
  image.src = await playableUrl(path);
  try {
    await image.decode();
  } catch {
    throw new PlatformFailure(`getImageInfo:fail cannot read ${path}`);
  }
  return { path, width: image.naturalWidth, height: image.naturalHeight };
}

/** A browser has no album: the picture goes to the downloads. */
async function saveToAlbum(path: string): Promise<void> {
  const file = await blobOf(path);
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = file.name;
  link.click();
  // The browser reads the file after the click has returned.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}
