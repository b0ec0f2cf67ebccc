/** An id of a record from outside or of a page's address, as a number or as text; 0 for anything that cannot be one. */
export function positiveId(value: unknown): number {
  const id = typeof value === 'number' || typeof value === 'string' ? Number(value) : 0;
  return Number.isSafeInteger(id) && id > 0 ? id : 0;
}
