import type { ArticleDetail } from '../../../contract/article';
import type { LikeAnswer } from '../../../contract/comment';
import type { FavoriteMark, LikeMark } from '../../../contract/community';
import type { ApiEnvelope } from '../../../contract/envelope';
import type { StarAnswer } from '../../../contract/listeningAnswers';
import { platform } from '../../../platform/current';
import { haptics } from '../haptics';
import { isGiven, recordOf } from '../records/fields';
import { change, sinceChanged } from './lastChange';
import { sameLogin } from './latest';

/** Each kind of heart and star has its own name for whether it is set. */
type MarkAnswer =
  | LikeAnswer
  | LikeMark
  | FavoriteMark
  | StarAnswer
  | Pick<ArticleDetail, 'is_liked' | 'is_favorited' | 'like_count'>
  | { faved: number };

function isSetIn(data: unknown): boolean | undefined {
  const { liked, is_liked, favorited, is_favorited, faved, collected, fav } = recordOf<MarkAnswer>(data);
  const state = [liked, is_liked, favorited, is_favorited, faved, collected, fav].find(isGiven);
  return isGiven(state) ? Boolean(state) : undefined;
}

/**
 * The server only flips: where it then says the opposite of what the learner wanted, an earlier answer was lost or another phone was quicker,
 * and it is flipped once more.
 */
async function flipTo(wanted: boolean, flip: () => Promise<ApiEnvelope>): Promise<unknown> {
  const isSameLogin = sameLogin();
  const { data } = await flip();
  return isSetIn(data) === !wanted && isSameLogin() ? (await flip()).data : data;
}

export interface Mark<Row> {
  /** What has the heart or star: "note 12". */
  of: string;
  row: Row;
  mark: string & keyof Row;
  /** Of the learners who have set it, where that is shown. */
  count?: keyof Row;
  flip(): Promise<ApiEnvelope>;
  /** What the learner is told when it is set, and when it is taken back. */
  texts?: readonly [string, string];
  textMs?: number;
  onFailure?(): void;
}

/** A tap on a heart or star. */
export async function toggleMark<Row extends object>({
  of,
  row,
  mark,
  count,
  flip,
  ...told
}: Mark<Row>): Promise<void> {
  haptics.light();
  const isSet = !row[mark];
  const counted = (number: unknown) => count && { [count]: number };
  try {
    const isLast = await change<object>({
      thing: `${of} ${mark}`,
      row,
      to: { [mark]: isSet, ...counted(count && Math.max(0, Number(row[count]) + (isSet ? 1 : -1))) },
      async send() {
        const { like_count } = recordOf<MarkAnswer>(await flipTo(isSet, flip));
        return isGiven(like_count) ? counted(like_count) : {};
      },
    });
    const { texts, textMs: durationMs } = told;
    if (isLast && texts) platform.ui.toast({ title: texts[isSet ? 0 : 1], durationMs });
  } catch (error) {
    console.error(`${of} ${mark} 失败`, error);
    told.onFailure?.();
  }
}

/** For a row that has just been read: what was tapped while it was on its way counts. */
export const sinceMarked = <Row extends object>(of: string, row: Row, ...marks: (string & keyof Row)[]): Row =>
  marks.reduce((latest, mark) => sinceChanged(`${of} ${mark}`, latest), row);
