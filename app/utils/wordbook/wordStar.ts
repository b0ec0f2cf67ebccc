import type { FavoriteToggleAnswer } from '../../../contract/favorite';
import { platform } from '../../../platform/current';
import { favoriteFolderApi } from '../../api/favoriteFolderApi';
import { change, sinceChanged } from '../async/lastChange';
import { sameLogin } from '../async/latest';
import { rememberWordHeader } from '../dictionary/wordHeader';
import { readToken } from '../login/storedLogin';
import { recordOf, wordIn } from '../records/fields';
import { readWordFolders, saveWordFolders } from './folders';

/** What a word's star is shown by. */
interface Starred {
  collected?: boolean;
}

const silent = { silent: true } as const;

export const foldersOf = (entryId: number): string => `folders of word ${entryId}`;

/** For a word that has just been read: a tap on its star that was made meanwhile counts. */
export const sinceStarred = <Row extends Starred>(entryId: number, row: Row): Row =>
  sinceChanged(foldersOf(entryId), row);

/** Folders tell more truly than the entry whether it is a favourite. */
export async function refreshWordStar(entryId: number, card: Starred): Promise<void> {
  const isSameLogin = sameLogin();
  const collected = readToken(platform.storage) !== '' && (await readWordFolders(entryId, silent)).length > 0;
  if (!isSameLogin()) return;
  sinceStarred(entryId, Object.assign(card, { collected }));
  rememberWordHeader(entryId, { collected: card.collected });
}

/**
 * Keeps the word in the folder used last, or takes it out of all. Answers with the name of the folder that it went into, if it did, and with
 * null when the learner has tapped again.
 */
export async function toggleWordStar(entryId: number, card: Starred): Promise<string | null> {
  const collected = !card.collected;
  const isSameLogin = sameLogin();
  let folder: unknown;
  const isLast = await change<Starred>({
    thing: foldersOf(entryId),
    row: card,
    to: { collected },
    async send() {
      if (!collected) await saveWordFolders(entryId, [], silent);
      // The server only toggles, which would take a word that is kept out of all its folders: so it is asked first.
      else if ((await readWordFolders(entryId, silent)).length === 0 && isSameLogin())
        folder = recordOf<FavoriteToggleAnswer>(
          (await favoriteFolderApi.toggle({ entry_id: entryId }, silent)).data,
        ).folder;
    },
  });
  if (isLast) rememberWordHeader(entryId, { collected });
  return isLast ? wordIn(recordOf<NonNullable<FavoriteToggleAnswer['folder']>>(folder), 'name') : null;
}
