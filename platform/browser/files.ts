import { PlatformFailure } from '../failure';
import type { ChooseImagesOptions, Files, ImageInfo } from '../platform';
import { blobOf, clear, keep, playableUrl, register, remove } from './fileStore';
import { compressed } from './photo';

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
  const unreadable: string[] = [];
  // One after the other: an unpacked photo takes some fifty megabytes.
  for (const file of files.slice(0, count)) {
    const picture = await compressed(file);
    if (picture) paths.push(register(picture, file.name));
    else unreadable.push(file.name);
  }
  return { paths, unreadable };
}

/** From the first touch of the page, which says that the chooser is closed, until the photos must be there: some come from the network first. */
const FILES_COME_MS = 30_000;

/** The browser's file chooser. Rejects when nothing was chosen. */
function pick(operation: string, options: { accept: string; multiple?: boolean; capture?: string }): Promise<File[]> {
  return new Promise((resolve, reject) => {
    if (navigator.userActivation?.isActive === false) {
      reject(new PlatformFailure(`${operation}:fail the browser wants a tap first`));
      return;
    }
    const input = Object.assign(document.createElement('input'), { type: 'file', hidden: true }, options);
    const settle = (): void => {
      input.remove();
      const files = [...(input.files ?? [])];
      if (files.length > 0) resolve(files);
      else reject(new PlatformFailure(`${operation}:fail cancel`));
    };
    input.onchange = settle;
    input.oncancel = settle;
    // Not every browser tells that nothing was chosen, and who sends a post waits for this.
    addEventListener('pointerdown', () => setTimeout(settle, FILES_COME_MS), { capture: true, once: true });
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

/** An iPad calls itself a Mac, but no Mac is touched. */
const isApplePhone = (): boolean =>
  /iPhone|iPad/.test(navigator.userAgent) || (/Macintosh/.test(navigator.userAgent) && navigator.maxTouchPoints > 1);

/** A browser has no album. What an iPhone offers to do with a shared picture begins with keeping it there; elsewhere it is downloaded. */
async function saveToAlbum(path: string, name?: string): Promise<'downloads' | 'chosen'> {
  const picture = await blobOf(path);
  const file = new File([picture], name ?? picture.name, { type: picture.type });
  if (isApplePhone() && navigator.canShare?.({ files: [file] })) {
    try {
      await navigator.share({ files: [file] });
      return 'chosen';
    } catch (failure) {
      // Closing the sheet is a choice, too. Anything else, such as a tap that is too long ago, leaves the download.
      if (failure instanceof DOMException && failure.name === 'AbortError') return 'chosen';
    }
  }
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = file.name;
  link.click();
  // The browser reads the file after the click has returned.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
  return 'downloads';
}
