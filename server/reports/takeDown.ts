import type { House } from '../house';
import { type PostKind, readPost } from './posts';

/** The owner's own way of deleting also removes what hangs on a thing: replies, likes and files. */
const removals: Record<PostKind, (house: House, id: number, owner: number) => unknown> = {
  article: ({ articles }, id) => articles.takeDown(id),
  article_comment: ({ articles }, id, owner) => articles.removeComment(owner, id),
  dict_comment: ({ comments }, id, owner) => comments.remove(owner, id),
  pronunciation_ugc: ({ pronunciations }, id, owner) => pronunciations.remove(owner, id),
  community_note: ({ notes }, id, owner) => notes.remove(owner, id),
  note_comment: ({ communityNotes }, id, owner) => communityNotes.removeComment(owner, id),
  qa_question: ({ helpBoard }, id) => helpBoard.remove(id),
  qa_answer: ({ helpBoard }, id) => helpBoard.removeAnswer(id),
  shop_review: ({ shop }, id) => shop.reviews.remove(id),
  team_name: ({ teams }, id) => teams.rename(id, `小队${id}`),
};

/** Removes what everybody could see, and the reports on it. A team goes on under another name. */
export async function takeDown(house: House, kind: PostKind, id: number): Promise<void> {
  const post = readPost(house.db, kind, id);
  if (!post) throw new Error(`There is no ${kind} ${id} to be seen.`);
  await removals[kind](house, id, post.user_id ?? 0);
  house.reports.close(kind, id);
}
