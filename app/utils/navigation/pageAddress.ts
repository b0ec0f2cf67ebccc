/** A route with its query, encoded and in the order given. Values that are absent or empty are left out. */
export function pageAddress(
  route: string,
  query: Readonly<Record<string, string | number | null | undefined>>,
): string {
  const items = Object.entries(query)
    .filter(([, value]) => value !== undefined && value !== null && value !== '')
    .map(([name, value]) => `${name}=${encodeURIComponent(String(value))}`);
  return items.length > 0 ? `${route}?${items.join('&')}` : route;
}
