import { encode } from 'uqr';

/** Rows of modules; `true` is dark. */
export type QrMatrix = readonly (readonly boolean[])[];

/** Modules of white that a reader needs on every side. */
const QUIET_ZONE = 4;

/** The smallest symbol that holds the text at error-correction level M. */
export const encodeQr = (text: string): QrMatrix => encode(text, { ecc: 'M', border: 0 }).data;

/** Fills the square with the code and the white around it. */
export function drawQr(context: CanvasRenderingContext2D, qr: QrMatrix, x: number, y: number, size: number): void {
  const step = size / (qr.length + 2 * QUIET_ZONE);
  // Modules overlap a little, so that no seam shows between them.
  const side = Math.ceil(step);
  context.fillStyle = '#fff';
  context.fillRect(x, y, size, size);
  context.fillStyle = '#111827';
  qr.forEach((modules, row) =>
    modules.forEach((isDark, column) => {
      if (isDark) context.fillRect(x + (column + QUIET_ZONE) * step, y + (row + QUIET_ZONE) * step, side, side);
    }),
  );
}
