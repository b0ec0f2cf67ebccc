import type { CompiledEntry } from '../contract/content';
import { type FormRule, inflect, type InflectedClass, type Inflection } from '../contract/japanese/inflection';
import type { Dictionary } from '../server/dictionary/dictionary';
import { familiarityOf } from '../server/dictionary/familiarity';

/** What somebody may type who has met a common word in a sentence. */
export interface CommonForm {
  typed: string;
  entry: CompiledEntry;
  /** Such as "verb in kana". */
  kind: string;
}

const NOUN_TAILS = ['です', 'でした', 'の', 'は', 'が', 'を', 'に', 'で', 'と', 'まで'];

/** The words of N5 and N4 count as common, too. */
const isCommon = ({ common, pos_list: parts }: CompiledEntry): boolean =>
  common || parts.some((part) => part.jlpt_level >= 4);

/** Each common noun with particles and polite endings, and each common verb and adjective in some twenty forms: in its usual writing, then in kana. */
export function commonForms(entries: CompiledEntry[]): CommonForm[] {
  return entries.filter(isCommon).flatMap((entry) => {
    const { pos, kana, inflection } = entry.pos_list[0]!;
    const kind = kindOf(pos, inflection);
    if (!kind) return [];
    const written = formsIn(entry.headword, inflection);
    const read = formsIn(kana, inflection).filter((form) => !written.includes(form));
    return [
      ...written.map((typed) => ({ typed, entry, kind })),
      ...read.map((typed) => ({ typed, entry, kind: `${kind} in kana` })),
    ];
  });
}

function kindOf(pos: string, inflection: Inflection | ''): string {
  if (inflection === 'i' || inflection === 'na') return 'adjective';
  if (inflection.startsWith('v')) return 'verb';
  return /^[名代]词$/.test(pos) ? 'noun' : '';
}

function formsIn(word: string, inflection: Inflection | ''): string[] {
  if (inflection === '') return NOUN_TAILS.map((tail) => word + tail);
  if (inflection === 'ns') return [...formsIn(word, ''), ...formsIn(`${word}する`, 'vs')];
  const forms = new Map(
    inflect(word, word, inflection satisfies InflectedClass).map((form) => [form.rule_key, form.form_text]),
  );
  const from = (rule: FormRule, ...tails: [cut: RegExp, tail: string][]): string[] => {
    const form = forms.get(rule);
    return form === undefined ? [] : tails.map(([cut, tail]) => form.replace(cut, tail));
  };
  const spoken = inflection.startsWith('v')
    ? [
        ...from('て形', [/$/, 'る'], [/$/, 'いる'], [/$/, 'ください'], [/て$/, 'ちゃう'], [/で$/, 'じゃう']),
        ...from('たい形', [/い$/, 'くない'], [/たい$/, 'ながら']),
        ...from('可能形', [/る$/, 'ない']),
      ]
    : [];
  return [...new Set([...forms.values(), ...spoken])];
}

/** Whether the first hit is the word that was meant, or one that sounds so and is known at least as well. */
export function isAnswered({ typed, entry }: CommonForm, dictionary: Dictionary): boolean {
  const [hit] = dictionary.lookUp(['jp'], typed, { limit: 1, offset: 0 }).list;
  if (hit === undefined || hit.id === entry.id) return hit !== undefined;
  return hit.kana === entry.kana && familiarityOf(dictionary.entry(hit.id)!) >= familiarityOf(entry);
}
