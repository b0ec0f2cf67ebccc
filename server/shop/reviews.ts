/*
 * Stores one review for each order and lists the reviews of a good with their count and average.
 * rate checks the order, replaces an earlier review and marks the order completed in one
 * transaction, and releases the replaced photos afterwards. Reading goes through
 * shown_shop_review, while writing goes to shop_review.
 */
import { MAX_REVIEW_PHOTOS, type ShopReview, type ShopReviews } from '../../contract/shop';
import { seconds } from '../clock';
import { inTransaction } from '../database/database';
import type { Slice } from '../http/paging';
import { Refusal } from '../http/refusal';
import type { Neighbours } from './neighbours';
import { arrivedStatuses, type Orders } from './orders';

interface ReviewDraft {
  order_id: number;
  rating: number;
  content: string;
  /** Addresses of uploaded pictures, joined with commas. */
  images: string;
}

/**
 * The column holds a JSON array. The default serves an order without an earlier review, for which
 * the query in rate yields undefined.
 */
const pathsIn = (images = '[]'): string[] => JSON.parse(images) as string[];

/** What buyers say of goods: one rating for each order. */
export class GoodsReviews {
  constructor(
    private readonly house: Neighbours,
    private readonly orders: Orders,
  ) {}

  list(itemId: number, { limit, offset }: Slice): ShopReviews {
    const { db } = this.house;
    const list = db
      .prepare<unknown[], Omit<ShopReview, 'images'> & { images: string }>(
        `SELECT r.id, u.nickname, u.avatar, u.avatar_frame_url, r.rating, r.content, r.images
         FROM shown_shop_review r JOIN user u ON u.id = r.user_id WHERE r.item_id = ? ORDER BY r.id DESC LIMIT ? OFFSET ?`,
      )
      .all(itemId, limit, offset)
      .map((row) => ({ ...row, images: pathsIn(row.images) }));
    // Counted over the whole good and not just the page. Ratings 5, 4 and 4 give 4.3; a good
    // without reviews gives 0, as AVG alone would be null.
    const figures = db
      .prepare<[number], { total: number; avg: number }>(
        'SELECT COUNT(*) AS total, COALESCE(ROUND(AVG(rating), 1), 0) AS avg FROM shown_shop_review WHERE item_id = ?',
      )
      .get(itemId)!;
    return { list, ...figures };
  }

  /** Takes the place of an earlier rating of the order, whose photos go with it. */
  async rate(userId: number, { order_id: orderId, rating, content, images }: ReviewDraft): Promise<void> {
    const { db, clock, uploads } = this.house;
    const earlier = inTransaction(db, () => {
      const order = this.orders.own(userId, orderId);
      if (!arrivedStatuses.includes(order.status)) throw new Refusal('收到商品后才能评价');
      const photos = JSON.stringify(uploads.ownPictures(userId, images, MAX_REVIEW_PHOTOS));
      // Deleting and reading the old photos in one statement leaves their paths at hand after the
      // row is gone.
      const replaced = db.prepare<[number], string>('DELETE FROM shop_review WHERE order_id = ? RETURNING images');
      const replacedPhotos = pathsIn(replaced.pluck().get(orderId));
      db.prepare(
        'INSERT INTO shop_review (order_id, user_id, item_id, rating, content, images, createtime) VALUES (?, ?, ?, ?, ?, ?, ?)',
      ).run(orderId, userId, order.item_id, rating, content.trim(), photos, seconds(clock));
      // completed is still an arrived status, so the learner can rate again and replace this
      // review.
      this.orders.setStatus(orderId, 'completed');
      return replacedPhotos;
    });
    // Reached only if the transaction went through: when it throws, the earlier review keeps its
    // photos.
    await uploads.release(userId, earlier);
  }
}
