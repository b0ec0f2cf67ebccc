import { PlatformFailure } from '../failure';

/** The local server vouches for this phone frame in the place of WeChat and Apple, when it was started for that. */
export async function askIdentityService<Field extends string>(
  path: string,
  field: Field,
  body: Record<string, string> = {},
): Promise<Record<Field, string>> {
  const response = await fetch(`/phone/${path}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  });
  const answer = (response.ok ? await response.json() : {}) as Partial<Record<Field, unknown>>;
  const value = answer[field];
  if (typeof value !== 'string')
    throw new PlatformFailure(`login:fail the identity service answers ${response.status}`);
  return { [field]: value } as Record<Field, string>;
}
