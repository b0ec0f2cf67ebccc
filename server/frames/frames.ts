import type {
  AvatarFrameSelection,
  FrameCatalogAnswer,
  FrameRedeemAnswer,
  FrameRow,
  WornFrame,
} from '../../contract/avatarFrame';
import { inTransaction, type Db } from '../database/database';
import { Refusal } from '../http/refusal';
import type { Points } from '../points/points';
import { frameCatalog, frameNamed, framePicture, type Frame } from './catalog';

const frameOf = (id: number): Frame | undefined => frameCatalog.frames.find((frame) => frame.id === id);

const isOnSale = ({ source, offSale }: Frame): boolean => source === 'catalog' && !offSale;

/** Who owns which avatar frame, and wears which. */
export class Frames {
  constructor(
    private readonly db: Db,
    private readonly points: Points,
  ) {}

  catalog(userId: number): FrameCatalogAnswer {
    // First: it may bring an achievement, and that a frame.
    const balance = this.points.balance(userId);
    const owned = new Set(this.db.prepare('SELECT frame_id FROM owned_frame WHERE user_id = ?').pluck().all(userId));
    const rows = frameCatalog.frames.map((frame): FrameRow => ({
      id: frame.id,
      source: frame.source,
      title: frame.title,
      image_url: framePicture(frame),
      category_id: frame.category ?? 0,
      points: frame.points ?? 0,
      owned: owned.has(frame.id),
      status: isOnSale(frame) ? 1 : 0,
    }));
    return {
      balance,
      categories: frameCatalog.categories,
      items: rows.filter(({ source }) => source === 'catalog'),
      legacy_items: rows.filter((row) => row.source !== 'catalog' && row.owned),
      current: this.worn(userId),
    };
  }

  redeem(userId: number, frameId: number, expectedPoints: number): FrameRedeemAnswer {
    const frame = frameOf(frameId);
    if (frame?.source !== 'catalog') throw new Refusal('头像框不存在，请重新加载');
    return inTransaction(this.db, () => {
      const duplicated = this.owns(userId, frame.name);
      if (!duplicated) {
        if (!isOnSale(frame) || !frame.points) throw new Refusal('该头像框暂不可兑换');
        if (frame.points !== expectedPoints) throw new Refusal('价格已变化，请重新确认');
        this.points.book(userId, {
          bizType: 'avatar_frame_redeem',
          cause: frame.id,
          change: -frame.points,
          remark: `兑换头像框「${frame.title}」`,
        });
        this.grant(userId, frame.name);
      }
      return { owned: true, balance: this.points.balance(userId), duplicated };
    });
  }

  equip(userId: number, { source, id }: AvatarFrameSelection): WornFrame {
    return inTransaction(this.db, () => {
      const frame = source === 'none' ? undefined : frameOf(id);
      if (source !== 'none' && (frame?.source !== source || !this.owns(userId, frame.name))) {
        throw new Refusal('尚未拥有该头像框');
      }
      this.db
        .prepare('UPDATE user SET avatar_frame_id = ?, avatar_frame_url = ? WHERE id = ?')
        .run(frame?.id ?? 0, frame ? framePicture(frame) : '', userId);
      return this.worn(userId);
    });
  }

  worn(userId: number): WornFrame {
    const id = this.db.prepare<[number], number>('SELECT avatar_frame_id FROM user WHERE id = ?').pluck().get(userId);
    const frame = frameOf(id ?? 0);
    return frame
      ? { source: frame.source, id: frame.id, image_url: framePicture(frame) }
      : { source: 'none', id: 0, image_url: '' };
  }

  owns(userId: number, name: string): boolean {
    const owned = this.db.prepare('SELECT 1 FROM owned_frame WHERE user_id = ? AND frame_id = ?');
    return owned.get(userId, frameNamed(name).id) !== undefined;
  }

  grant(userId: number, name: string): void {
    this.db
      .prepare('INSERT OR IGNORE INTO owned_frame (user_id, frame_id) VALUES (?, ?)')
      .run(userId, frameNamed(name).id);
  }

  /** Takes it off, too. */
  revoke(userId: number, name: string): void {
    const { id } = frameNamed(name);
    inTransaction(this.db, () => {
      if (this.worn(userId).id === id) this.equip(userId, { source: 'none', id: 0 });
      this.db.prepare('DELETE FROM owned_frame WHERE user_id = ? AND frame_id = ?').run(userId, id);
    });
  }
}
