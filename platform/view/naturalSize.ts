export interface PictureSize {
  width: number;
  height: number;
}

/** The size in pixels of the file behind a picture's load event, however large the picture is drawn. */
export function naturalSizeOf({ target }: Event): PictureSize {
  const { naturalWidth: width, naturalHeight: height } = target as HTMLImageElement;
  return { width, height };
}
