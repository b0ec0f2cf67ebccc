/** The numbers given so far, by what they number and its name. They only grow: histories and stars hang on them. */
export type Ids = Record<string, Record<string, number>>;

export function idFor(ids: Ids, space: string, name: string): number {
  const known = (ids[space] ??= {});
  return (known[name] ??= Math.max(0, ...Object.values(known)) + 1);
}
