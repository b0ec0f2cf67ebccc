import type { FavoriteFolder, WordFolders } from '../../../contract/favorite';
import { favoriteFolderApi } from '../../api/favoriteFolderApi';
import { requireListResponse } from '../../api/request/loadError';
import type { RequestOptions } from '../../api/request/request';
import { countOf } from '../records/numbers';
import { type FieldsOf, textIn } from '../records/fields';
import { positiveId } from '../records/positiveId';

/** A folder of favourite words, as its pages show it. */
export interface Folder {
  id: number;
  name: string;
  color: string;
  isDefault: boolean;
  wordCount: number;
}

const colors = {
  green: '#16a34a',
  amber: '#f59e0b',
  blue: '#3b82f6',
  purple: '#a855f7',
  pink: '#ec4899',
  teal: '#14b8a6',
  grey: '#6b7280',
  red: '#ef4444',
} as const;

const { green, amber, blue, purple, pink, teal, grey, red } = colors;

export const DEFAULT_FOLDER_COLOR = green;

/** In the order in which each page offers them. */
export const folderColors = {
  list: [green, amber, blue, purple, pink, teal, grey, red],
  picker: [green, blue, amber, purple, pink, red, teal, grey],
} as const;

export const colorNames: Readonly<Record<string, string>> = {
  [green]: '绿色',
  [amber]: '橙色',
  [blue]: '蓝色',
  [purple]: '紫色',
  [pink]: '粉色',
  [teal]: '青色',
  [grey]: '灰色',
  [red]: '红色',
};

/** There is a picture for each colour that can be chosen, and for no other. */
export const folderIcon = (color: string): string =>
  `/static/icons/folder_${(Object.hasOwn(colorNames, color) ? color : DEFAULT_FOLDER_COLOR).slice(1)}.png`;

export const readFolder = (record: FieldsOf<FavoriteFolder>): Folder => ({
  id: positiveId(record.id),
  name: textIn(record, 'name'),
  color: textIn(record, 'color') || DEFAULT_FOLDER_COLOR,
  isDefault: record.type === 'builtin',
  wordCount: countOf(record.word_count) ?? 0,
});

/** The ids of the folders that hold a word. */
export async function readWordFolders(entryId: number, options?: RequestOptions): Promise<number[]> {
  const answer = await favoriteFolderApi.wordFolders({ entry_id: entryId }, options);
  return requireListResponse<WordFolders>(answer, 'folder_ids').map(Number);
}

/** Puts the word into exactly these folders. */
export async function saveWordFolders(
  entryId: number,
  folderIds: readonly number[],
  options?: RequestOptions,
): Promise<void> {
  await favoriteFolderApi.setFolders({ entry_id: entryId, folder_ids: folderIds.join(',') }, options);
}
