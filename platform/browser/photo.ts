/** Not the longest side: a long screenshot could no longer be read. */
const MOST_PIXELS = 2048 * 1536;
const QUALITY = 0.85;

/**
 * A camera's photo as a phone's chooser hands it over: upright, and small enough to send. Drawn anew, it has also lost what the camera
 * wrote beside the pixels, such as the place where it was taken. Other pictures may be clear in parts, or move, and stay as they are. Null when the
 * browser cannot read the picture.
 */
export async function compressed(picture: Blob): Promise<Blob | null> {
  const photo = await createImageBitmap(picture).catch(() => null);
  if (!photo || picture.type !== 'image/jpeg') {
    photo?.close();
    return photo && picture;
  }

  const scale = Math.min(1, Math.sqrt(MOST_PIXELS / (photo.width * photo.height)));
  const canvas = document.createElement('canvas');
  canvas.width = Math.ceil(photo.width * scale);
  canvas.height = Math.ceil(photo.height * scale);
  const pen = canvas.getContext('2d')!;
  pen.imageSmoothingQuality = 'high';
  pen.drawImage(photo, 0, 0, canvas.width, canvas.height);
  photo.close();

  return new Promise((resolve) => canvas.toBlob(resolve, picture.type, QUALITY));
}
