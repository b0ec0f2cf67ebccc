/** Colour of the icon pictures by the ending of their file name. */
export const iconColours = {
  '': '#374151',
  _red: '#ef4444',
  _blue: '#3b82f6',
  _green: '#22c55e',
  _orange: '#f97316',
  _purple: '#8b5cf6',
  _pink: '#db2777',
  _yellow: '#ca8a04',
  _gray: '#6b7280',
  '_gray-light': '#9ca3af',
  '_gray-lighter': '#d1d5db',
  _white: '#ffffff',
  _dark: '#111827',
} as const;

export const brand = '#1ba874';

export function rgb(hex: string): number[] {
  return [1, 3, 5].map((at) => parseInt(hex.slice(at, at + 2), 16));
}

/** Folders carry the colour that the learner gave them, whose digits stand in the file name. */
const folderColours = ['#16a34a', '#3b82f6', '#f59e0b', '#a855f7', '#ec4899', '#ef4444', '#14b8a6', '#6b7280'];

/** Further colours of single icons, by the ending of the file name. */
export const fixedColours: Record<string, Record<string, string>> = {
  folder: Object.fromEntries(folderColours.map((colour) => [`_${colour.slice(1)}`, colour])),
};
