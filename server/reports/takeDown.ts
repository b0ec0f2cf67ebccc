import type { House } from '../house';
import type { ReportTarget } from './reports';

/** The owner's own way of deleting also removes what hangs on a thing: replies, likes and files. */
const removals: Record<ReportTarget, (house: House, id: number, owner: number) => unknown> = {
  article: ({ articles }, id) => articles.takeDown(id),
  dict_comment: ({ comments }, id, owner) => comments.remove(owner, id),
  pronunciation_ugc: ({ pronunciations }, id, owner) => pronunciations.remove(owner, id),
  community_note: ({ notes }, id, owner) => notes.remove(owner, id),
  qa_question: ({ helpBoard }, id) => helpBoard.remove(id),
};

/** Removes something that can be reported, and the reports on it. */
export async function takeDown(house: House, type: ReportTarget, id: number): Promise<void> {
  const target = house.reports.removable(type, id);
  if (!target) throw new Error(`There is no ${type} ${id} to be seen.`);
  await removals[type](house, id, target.user_id ?? 0);
  house.reports.close(type, id);
}
