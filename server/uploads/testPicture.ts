/** A GIF of one pixel, up to its frame. */
export const testPicture = Buffer.from('GIF89a\x01\0\x01\0\0\0\0,\0\0\0\0\x01\0\x01\0\0', 'latin1');
