/** A record from outside, of which nothing is known yet. */
export type Fields = Readonly<Record<string, unknown>>;

/** The names of a record's fields; of a union those of all its members. */
export type NameIn<Row> = Row extends unknown ? Extract<keyof Row, string> : never;

/**
 * A record of the contract as it arrives: its names are known, so that one that changes there stops the compiler here, and its values are
 * still to be read. `Older` are names that only stored records or older servers have.
 */
export type FieldsOf<Row, Older extends string = never> = { readonly [Name in NameIn<Row> | Older]?: unknown };

export const isRecord = <Row = Fields>(value: unknown): value is FieldsOf<Row> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const recordOf = <Row = Fields>(value: unknown): FieldsOf<Row> =>
  (isRecord(value) ? value : {}) as FieldsOf<Row>;

export const recordsOf = <Row = Fields>(value: unknown): FieldsOf<Row>[] =>
  (Array.isArray(value) ? value.filter(isRecord) : []) as FieldsOf<Row>[];

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const textsOf = (value: unknown): string[] => listOf(value).map(String);

export const isAbsent = (value: unknown): value is null | undefined => value === null || value === undefined;

export const isGiven = (value: unknown): boolean => !isAbsent(value);

const valuesIn = (record: object, names: readonly string[]): unknown[] => names.map((name) => (record as Fields)[name]);

/** Whether one of the fields is 1, also as a text. */
export const isSet = <Row extends object>(record: Row, ...names: NameIn<Row>[]): boolean =>
  valuesIn(record, names).some((value) => Number(value) === 1);

const asText = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

/** The first of the fields that says something. Blanks count and stay: a sentence may be made of such texts. */
export const textIn = <Row extends object>(record: Row, ...names: NameIn<Row>[]): string =>
  valuesIn(record, names).map(asText).find(Boolean) ?? '';

/** As `textIn`, without blanks around it. */
export const wordIn = <Row extends object>(record: Row, ...names: NameIn<Row>[]): string =>
  valuesIn(record, names)
    .map((value) => asText(value).trim())
    .find(Boolean) ?? '';

/** The first of the fields that holds a number other than 0. */
export const numberIn = <Row extends object>(record: Row, ...names: NameIn<Row>[]): number =>
  valuesIn(record, names).map(Number).find(Boolean) ?? 0;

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
