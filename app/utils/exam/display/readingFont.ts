export const readingFontScales: readonly number[] = [0.9, 1, 1.2, 1.4, 1.6];

const baseSizesPx = {
  '--ex-reading-passage': 15,
  '--ex-reading-section': 13,
  '--ex-reading-title': 14,
  '--ex-reading-item': 18,
  '--ex-reading-document': 12,
  '--ex-reading-source': 12,
  '--ex-reading-footnote': 11,
  '--ex-reading-input': 17,
  '--ex-fs-stem': 15,
  '--ex-fs-option': 15,
} as const;

/** What a rem is for a learner who has not chosen larger type. */
const REM_PX = 16;

export const normalizeReadingFontScale = (value: unknown): number =>
  readingFontScales.find((scale) => scale === Number(value)) ?? 1;

/** For the root of a page: passage, stem and options take their sizes from these. */
export const readingFontVars = (scale: number): Record<string, string> =>
  Object.fromEntries(
    Object.entries(baseSizesPx).map(([name, size]) => [name, `${Number(((size * scale) / REM_PX).toFixed(4))}rem`]),
  );
