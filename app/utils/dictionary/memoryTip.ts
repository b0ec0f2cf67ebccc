import { type Fields, parsed, recordOf, recordsOf, wordIn } from '../records/fields';

/** Ways to keep a word in mind. */
export interface MemoryTip {
  components: { char: string; meaning: string }[];
  mnemonic: string;
  funMemory: string;
  association: string;
  contrast: string;
  scenario: string;
}

/** From the detail of an entry; `null` when there is nothing to remember. */
export function readMemoryTip(detail: Fields): MemoryTip | null {
  const tip = recordOf(parsed(detail['memory_tip'] || detail['memoryTip'] || detail['memory']));
  const components = recordsOf(Array.isArray(tip['components']) ? tip['components'] : parsed(tip['components_json']));
  const read: MemoryTip = {
    components: components
      .map((part) => ({ char: wordIn(part, 'char', 'b'), meaning: wordIn(part, 'meaning', 'zh') }))
      .filter(({ char }) => char),
    mnemonic: wordIn(tip, 'mnemonic', 'core_tip'),
    funMemory: wordIn(tip, 'fun_memory', 'funMemory'),
    association: wordIn(tip, 'association', 'association_memory'),
    contrast: wordIn(tip, 'contrast', 'contrast_memory'),
    scenario: wordIn(tip, 'scenario', 'scenario_memory'),
  };
  return Object.values(read).some((part) => part.length > 0) ? read : null;
}
