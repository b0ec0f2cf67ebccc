import { suffixColors } from '../../app/components/icons/iconPictures';

/** Colour of the icon pictures by the ending of their file name: the first of those that the app draws with it. */
export const iconColours: Record<string, string> = Object.fromEntries(
  Object.entries(suffixColors).map(([suffix, [colour]]) => [suffix, colour]),
);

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
