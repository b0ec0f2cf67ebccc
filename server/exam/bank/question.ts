import type { CompiledPaper, PaperHead, PaperItem, SectionHead, SetMaterial } from '../../../contract/exam/paper';
import { sha256 } from '../../sha256';

/** An item with all that it stands in: enough to show, judge and explain it without its paper. */
export interface Question {
  paper: PaperHead;
  section: SectionHead;
  set: SetMaterial;
  item: PaperItem;
  /** Its place in the paper, from 1. */
  no: number;
  /** Changes with the item, its set and its section, and with nothing else in the paper. */
  digest: string;
}

export function questionsOf({ sections, ...paper }: CompiledPaper): Question[] {
  return sections
    .flatMap(({ sets, ...section }) =>
      sets.flatMap(({ items, ...set }) => items.map((item) => ({ section, set, item }))),
    )
    .map((content, index) => ({ paper, ...content, no: index + 1, digest: sha256(JSON.stringify(content)) }));
}

/** The N of "問題N"; 0 outside the JLPT. */
export const problemNumberOf = ({ set }: Question): number => Number(/^問題(\d+)/.exec(set.title)?.[1] ?? 0);
