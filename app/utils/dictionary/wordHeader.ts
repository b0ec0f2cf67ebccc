import { platform } from '../../../platform/current';
import { readToken } from '../login/storedLogin';
import { dropOldest } from '../storage/dropOldest';
import type { WordCardRecord } from './wordCard';

/** What the word card and its pages of recordings and comments show at their top. */
export interface WordHeader {
  word: string;
  kana: string;
  romaji: string;
  pos: string;
  posTag: string;
  /** Such as "N3". */
  levelLabel: string;
  senseCount: number;
  /** The word is a favourite. */
  collected: boolean;
  audioUrl: string;
  audioVersion: number;
  entryPosId: number;
  pitch: string;
}

export const emptyHeader: Readonly<WordHeader> = {
  word: '',
  kana: '',
  romaji: '',
  pos: '',
  posTag: '',
  levelLabel: '',
  senseCount: 0,
  collected: false,
  audioUrl: '',
  audioVersion: 0,
  entryPosId: 0,
  pitch: '',
};

export const headerOfCard = ({ activePosId, senses, ...card }: WordCardRecord): WordHeader => ({
  word: card.word,
  kana: card.kana,
  romaji: card.romaji,
  pos: card.pos,
  posTag: card.pos,
  levelLabel: card.levelLabel,
  senseCount: senses.length,
  collected: card.collected,
  audioUrl: card.audioUrl,
  // It is part of the address.
  audioVersion: 0,
  entryPosId: activePosId,
  pitch: card.pitch,
});

const MAX_HEADERS = 30;
const LIFETIME_MS = 60_000;

/** By entry id, in order of writing. It belongs to one login. */
const wordHeaderCache = new Map<number, { header: WordHeader; writtenAt: number }>();
let cacheToken = '';

function freshHeader(entryId: number, storage: typeof platform.storage): WordHeader | null {
  const token = readToken(storage);
  if (token !== cacheToken) {
    wordHeaderCache.clear();
    cacheToken = token;
  }
  const cached = wordHeaderCache.get(entryId);
  if (cached && Date.now() - cached.writtenAt < LIFETIME_MS) return cached.header;
  wordHeaderCache.delete(entryId);
  return null;
}

/** Lets a page show a word at once that another one has just loaded. */
export function readWordHeader(
  entryId: number | string,
  entryPosId = 0,
  storage = platform.storage,
): WordHeader | null {
  const header = freshHeader(Number(entryId), storage);
  if (!header?.word.trim()) {
    wordHeaderCache.delete(Number(entryId));
    return null;
  }
  return entryPosId > 0 && header.entryPosId !== entryPosId ? null : { ...header };
}

/** Fields that are not given stay as another page wrote them. */
export function rememberWordHeader(
  entryId: number | string,
  fields: Partial<WordHeader>,
  storage = platform.storage,
): void {
  const id = Number(entryId);
  if (!id) return;
  const header = { ...(freshHeader(id, storage) ?? emptyHeader) };
  const known = Object.entries(fields).filter(([field, value]) => field in emptyHeader && value !== undefined);
  Object.assign(header, Object.fromEntries(known));

  wordHeaderCache.delete(id);
  wordHeaderCache.set(id, { header, writtenAt: Date.now() });
  dropOldest(wordHeaderCache, MAX_HEADERS);
}
