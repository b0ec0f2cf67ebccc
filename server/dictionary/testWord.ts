/*
 * Builds complete dictionary entries from the few fields a test cares about, filling in neutral
 * values for the rest and deriving the romaji from the kana.
 */
import type { CompiledEntry, CompiledPart } from '../../contract/content';
import { kanaToRomaji } from '../../contract/japanese/romaji';

interface TestWord {
  id: number;
  headword: string;
  kana: string;
  gloss: string;
  /**
   * These fields replace the defaults, being spread last. Ids follow the position: word 7 with two
   * parts gets parts 71 and 72 and senses 700 and 701.
   */
  parts?: Partial<CompiledPart>[];
}

/** A valid entry; each of `parts` is one part of speech of it, a noun unless it says otherwise. */
export function testWord({ id, headword, kana, gloss, parts = [{}] }: TestWord): CompiledEntry {
  const romaji = kanaToRomaji(kana);
  return {
    id,
    headword,
    kana,
    romaji,
    common: false,
    related: [],
    pos_list: parts.map((part, index) => ({
      id: id * 10 + index + 1,
      pos: '名词',
      display_label: '名词',
      learning_pos: '名词',
      jlpt_level: 5,
      kana,
      romaji,
      pitch: '0',
      examples: [],
      phrases: [],
      inflection: '',
      senses: [{ id: id * 100 + index, sense_no: 1, zh_gloss: gloss, jp_gloss: '', tags: [] }],
      ...part,
    })),
    memory_tip: { components: [], mnemonic: '', fun_memory: '', association: '', contrast: '', scenario: '' },
  };
}
