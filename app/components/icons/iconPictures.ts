/** Which file draws an icon: each shape lies under /static/icons once per colour. */
export const suffixColors = {
  '': ['#374151'],
  _red: ['#ef4444', '#f87171', '#dc2626', '#b91c1c'],
  _blue: ['#3b82f6', '#2563eb', '#48acfc', '#1b85fe', '#2e90fe', '#2188fe', '#3fb1c0'],
  _green: ['#1ba874', '#22c55e', '#16a34a', '#0b8d58', '#058257', '#3dbf8a'],
  _orange: ['#f97316', '#ea580c', '#f59e0b', '#fbaa28', '#fe6e0e', '#f0610a'],
  _purple: ['#8b5cf6', '#7c3aed'],
  _pink: ['#db2777', '#be185d', '#ec4899'],
  _yellow: ['#ca8a04', '#a16207', '#b45309'],
  _gray: ['#6b7280', '#64748b'],
  '_gray-light': ['#9ca3af'],
  '_gray-lighter': ['#d1d5db'],
  _white: ['#ffffff', '#fff'],
  _dark: ['#111827', '#0f172a', '#1f2937'],
} as const satisfies Record<string, readonly string[]>;

/**
 * The table turned round, from colour to suffix: '#22c55e' leads to '_green'. iconPicture looks up
 * colours in lower case, so a colour written with capitals in the table would never be found. If
 * two suffixes listed one colour, the later would win.
 */
const iconColorSuffixes: ReadonlyMap<string, string> = new Map(
  Object.entries(suffixColors).flatMap(([suffix, colors]) => colors.map((color) => [color, suffix] as const)),
);

/**
 * Replaces only the shape; the colour's suffix is still added afterwards. Names listed in
 * iconFileOverrides never get here.
 */
const iconNameAliases: Readonly<Record<string, string>> = {
  'arrow-uturn-left': 'rotate-left',
  'arrow-uturn-right': 'rotate',
  backward: 'arrow-left',
  calendar: 'clock',
  'document-text': 'file-lines',
  folder: 'book',
  'info-circle': 'circle-question',
  'layer-group': 'layers',
  'light-bulb': 'lightbulb',
  pencil: 'file-lines',
  puzzle: 'grid',
  'question-mark-circle': 'circle-question',
  sparkles: 'star',
  'volume-up': 'volume',
  'x-circle': 'x',
};

/** Drawn from one picture, whatever the colour. */
const iconFileOverrides: Readonly<Record<string, string>> = {
  folder_3b82f6: 'folder_3b82f6',
  folder_16a34a: 'folder_16a34a',
  lock: 'lock_red',
  robot: 'robot_blue',
};

/**
 * For 'calendar' in '#EF4444' the colour gives '_red' and the alias gives 'clock', hence
 * /static/icons/clock_red.png.
 */
export function iconPicture(name: string, color: string): string {
  // An empty colour counts as the default grey. An unlisted colour also ends at the empty suffix
  // and so at the same file, without an error.
  const suffix = iconColorSuffixes.get((color || '#374151').toLowerCase()) ?? '';
  // An override is a complete file name and takes no suffix: 'lock' is lock_red in any colour.
  // Otherwise the alias, or the name itself, is joined with the suffix.
  const file = iconFileOverrides[name] ?? `${iconNameAliases[name] ?? name}${suffix}`;
  return `/static/icons/${file}.png`;
}

/** The share of its square that each illustration fills. */
export const opticalAssetRatios: Readonly<Record<string, number>> = {
  'achievements.png': 0.5582,
  'customer-service.png': 0.6603,
  'exam-cloze.png': 0.5789,
  'exam-essay.png': 0.5678,
  'exam-gaokao-essay.png': 0.4968,
  'exam-mock.png': 0.5303,
  'exam-real.png': 0.5303,
  'exam-translation.png': 0.4489,
  'follow-nav.png': 0.5383,
  'practice-accuracy.png': 0.6077,
  'practice-count.png': 0.547,
  'practice-days.png': 0.6419,
  'practice-stats.png': 0.6427,
  'report-basic.png': 0.6715,
  'report-definition.png': 0.6435,
  'report-example.png': 0.5933,
  'report-pronunciation.png': 0.555,
  'report-related.png': 0.5949,
  'shop-shipping.png': 0.5415,
  'shop-unpaid.png': 0.5526,
  'shop-unshipped.png': 0.5215,
  'study-consult.png': 0.6571,
  'study-group.png': 0.6619,
  'task-checkin.png': 0.6045,
  'task-new.png': 0.5678,
  'task-quiz.png': 0.5534,
  'task-review.png': 0.5981,
  'training-workbook.png': 0.6914,
  'vocab-learned.png': 0.4593,
  'vocab-points.png': 0.5407,
  'vocab-reviewed.png': 0.4569,
  'vocab-stats.png': 0.5734,
  'vocab-streak.png': 0.673,
  'wrong-questions.png': 0.5415,
  'wrong-words-copy.png': 0.5415,
};

const DRAWN_SHARE = 0.9;

/** The side at which a picture must be drawn for its drawing to fill nine tenths of a box of `size`. */
export function opticalSide(src: string, size: number): number {
  // The query goes first because it may contain slashes itself: 'a/exam-real.png?v=1/2' must give
  // 'exam-real.png' and not '2'.
  const file = src.replace(/\?.*$/s, '').split('/').pop() ?? '';
  // Looks at the table's own keys only, so a file called 'constructor' does not pick up an
  // inherited property.
  const ratio = Object.hasOwn(opticalAssetRatios, file) ? opticalAssetRatios[file] : undefined;
  // In a box of 100, practice-count.png with 0.547 is drawn at 90 / 0.547, about 164.5. The listed
  // ratios all lie below 0.9, so these pictures come out larger than their box. An unlisted file
  // keeps the size of the box.
  return ratio ? (size * DRAWN_SHARE) / ratio : size;
}
