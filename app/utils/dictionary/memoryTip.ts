/*
 * Reads the memory tip of an entry, given as a record or as JSON text, into one fixed shape. The
 * tip is found first, then its components, and a tip with nothing in it becomes null.
 */
import type { CompiledMemoryTip } from '../../../contract/content';
import type { EntryDetailRecord } from '../../../contract/dictionary';
import { type FieldsOf, parsed, recordOf, recordsOf, wordIn } from '../records/fields';

/** Ways to keep a word in mind. */
export interface MemoryTip {
  components: { char: string; meaning: string }[];
  mnemonic: string;
  funMemory: string;
  association: string;
  contrast: string;
  scenario: string;
}

/* Older servers have other names for some fields. */

export type TipFields = FieldsOf<Pick<EntryDetailRecord, 'memory_tip'>, 'memoryTip' | 'memory'>;

type TextFields = FieldsOf<
  CompiledMemoryTip,
  'components_json' | 'core_tip' | 'funMemory' | 'association_memory' | 'contrast_memory' | 'scenario_memory'
>;

type ComponentFields = FieldsOf<CompiledMemoryTip['components'][number], 'b' | 'zh'>;

/** From the detail of an entry; `null` when there is nothing to remember. */
export function readMemoryTip(detail: TipFields): MemoryTip | null {
  // The first filled source is final: a memory_tip that cannot be parsed gives null even when
  // memory holds a tip.
  const tip: TextFields = recordOf(parsed(detail.memory_tip || detail.memoryTip || detail.memory));
  // A components array wins even when empty; only without one is components_json parsed.
  const components: ComponentFields[] = recordsOf(
    Array.isArray(tip.components) ? tip.components : parsed(tip.components_json),
  );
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
  // Texts and the component list both have a length, so one test covers them all.
  return Object.values(read).some((part) => part.length > 0) ? read : null;
}
