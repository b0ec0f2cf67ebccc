/** A record from outside, of which nothing is known yet. */
export type Fields = Readonly<Record<string, unknown>>;

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const recordOf = (value: unknown): Fields => (isRecord(value) ? value : {});

export const recordsOf = (value: unknown): Fields[] => (Array.isArray(value) ? value.filter(isRecord) : []);

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const textsOf = (value: unknown): string[] => listOf(value).map(String);

export const isAbsent = (value: unknown): value is null | undefined => value === null || value === undefined;

export const isGiven = (value: unknown): boolean => !isAbsent(value);

/** Whether one of the fields is 1, also as a text. */
export const isSet = (record: Fields, ...names: string[]): boolean => names.some((name) => Number(record[name]) === 1);

const asText = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

/** The first of the fields that says something. Blanks count and stay: a sentence may be made of such texts. */
export const textIn = (record: Fields, ...names: string[]): string =>
  names.map((name) => asText(record[name])).find(Boolean) ?? '';

/** As `textIn`, without blanks around it. */
export const wordIn = (record: Fields, ...names: string[]): string =>
  names.map((name) => asText(record[name]).trim()).find(Boolean) ?? '';

/** Without blanks around it; anything but a text reads as an empty one. */
export const trimmedText = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');

/** A count, a price or an id, also in digits; anything else reads as 0. */
export function nonNegativeSafeInt(value: unknown): number {
  const number = Number(value);
  return Number.isSafeInteger(number) && number > 0 ? number : 0;
}

/** Some records arrive as their JSON text. */
export function parsed(value: unknown): unknown {
  if (typeof value !== 'string') return value;
  try {
    return JSON.parse(value);
  } catch {
    return undefined;
  }
}
