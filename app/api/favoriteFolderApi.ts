import { endpointsBelow } from './request/endpoints';

const { get, post } = endpointsBelow('/favorite/');

/** Favourite words and the folders they lie in. */
export const favoriteFolderApi = {
  folders: get('folders'),
  wordFolders: get('wordFolders'),
  toggle: post('toggle'),
  /** `folder_ids` joined by ","; an empty text takes the entry out of every folder. */
  setFolders: post('setFolders'),
  createFolder: post('createFolder'),
  folderEntries: get('folderEntries'),
  removeFromFolder: post('removeFromFolder'),
};
