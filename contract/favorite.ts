export interface FavoriteFolder {
  id: number;
  name: string;
  /** `#` and six hexadecimal digits. */
  color: string;
  /** `speed` is filled by speed study. */
  type: 'builtin' | 'custom' | 'speed';
  word_count: number;
}

export interface FavoriteToggleAnswer {
  is_favorited: boolean;
  /** The folder it went into; null when the word left all of them. */
  folder: { id: number; name: string } | null;
}

/** Where a word is kept. */
export interface WordFolders {
  folder_ids: number[];
}

export interface FavoriteWord {
  /** Of the dictionary entry; `entry_id` says the same. */
  id: number;
  entry_id: number;
  headword: string;
  kana: string;
  romaji: string;
  pos: string;
  gloss: string;
}
