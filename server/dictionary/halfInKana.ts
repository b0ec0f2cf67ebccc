/** What stands between a noun and what is said of it. */
export const PARTICLES = 'をがにでとへはも';

const AROUND_PARTICLE = new RegExp(`^([^${PARTICLES}]+)([${PARTICLES}])(.+)$`);

/** 道にまよう, as one types who knows the one kanji and not the other; nothing where no particle stands. */
export function halfInKana(text: string, kana: string): string[] {
  const [, noun, particle] = AROUND_PARTICLE.exec(text) ?? [];
  if (noun === undefined || particle === undefined || !kana.includes(particle)) return [];
  return [`${noun}${particle}${kana.slice(kana.indexOf(particle) + 1)}`];
}
