/** An id of a record from outside or of a page's address, as a number or as text; 0 for anything that cannot be one. */
export function positiveId(value: unknown): number {
  const id = typeof value === 'number' || typeof value === 'string' ? Number(value) : 0;
  return Number.isSafeInteger(id) && id > 0 ? id : 0;
}

/** An id at the beginning of a page's query value, whatever stands behind it. */
export const idInAddress = (value: string | undefined): number => positiveId(parseInt(value ?? '', 10));
