/**
 * Removes all whitespace, line breaks and full-width spaces included.
 */
export const withoutBlanks = (text: string): string => text.replace(/\s/g, '');
