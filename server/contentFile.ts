/** Reads a file that people write: lines with a name and a value between two rules, then the body. Nothing for a file without such a head. */
export function readHeadAndBody(text: string): { head: Partial<Record<string, string>>; body: string } | undefined {
  const [, head, body] = /^---\n(.*?)\n---\n+(.*)$/s.exec(text) ?? [];
  if (head === undefined || body === undefined) return undefined;
  const lines = head.split('\n').map((line): [string, string] => {
    const colon = line.indexOf(':');
    return [line.slice(0, colon).trim(), line.slice(colon + 1).trim()];
  });
  return { head: Object.fromEntries(lines), body: body.trim() };
}
