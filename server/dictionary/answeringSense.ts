import type { CompiledEntry } from '../../contract/content';
import type { DictionaryHitRecord } from '../../contract/dictionary';
import { meaningsIn, reviewedSenses, typedTexts } from './keys';

/** 女朋友 leads to 彼女, which is 她 before all else: who typed it is shown the sense that answers. */
export function withAnsweringSense(
  hit: DictionaryHitRecord,
  typed: string,
  entryOf: (id: number) => CompiledEntry | undefined,
): DictionaryHitRecord {
  const [text = ''] = typedTexts('zh', typed);
  const answers = (gloss: string): boolean => meaningsIn(gloss).some((meaning) => meaning.text === text);
  if (answers(hit.primary_gloss)) return hit;
  const part = entryOf(hit.id)?.pos_list.find(({ id }) => id === hit.matched_entry_pos_id);
  const sense = part && reviewedSenses(part).find(({ zh_gloss: gloss }) => answers(gloss));
  return sense ? { ...hit, primary_gloss: sense.zh_gloss } : hit;
}
