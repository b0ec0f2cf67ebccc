/** A text of a record from outside; anything else reads as an empty one. */
export const trimmedText = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');
