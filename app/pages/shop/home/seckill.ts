import type { SeckillSession } from '../../../../contract/shop';
import { type FieldsOf, recordOf, recordsOf, textIn } from '../../../utils/records/fields';
import { positiveId } from '../../../utils/records/positiveId';
import { amountOf, type Prices, seckillPrices } from '../../../utils/shop/prices';
import { type GoodsPicture, goodsPicture } from '../../../utils/shop/shopItem';

const SHOWN_CARDS = 3;

interface SeckillCard extends GoodsPicture, Prices {
  id: number;
  title: string;
}

export interface Seckill {
  cards: SeckillCard[];
  /** When it ends by the clock of this phone, which may be set wrong: the server says how long it lasts. Unix seconds. */
  endsAt: number;
  /** Why it is not known whether an offer runs. */
  failure?: string;
}

export const noSeckill = (): Seckill => ({ cards: [], endsAt: 0 });

const phoneSeconds = (): number => Math.floor(Date.now() / 1000);

const readCard = (entry: FieldsOf<SeckillSession['items'][number]>, at: number): SeckillCard => ({
  ...goodsPicture(entry, at, 6),
  ...seckillPrices(entry),
  bg: 'transparent',
  id: positiveId(entry.item_id),
  title: textIn(entry, 'title'),
});

export function readSeckill(data: unknown): Seckill {
  const session = recordOf<SeckillSession>(recordOf<{ seckill: SeckillSession }>(data).seckill);
  const cards = recordsOf(session.items).slice(0, SHOWN_CARDS).map(readCard);
  if (cards.length === 0) return noSeckill();
  return { cards, endsAt: phoneSeconds() + amountOf(session.end_time) - amountOf(session.server_time) };
}

export const secondsLeft = ({ endsAt }: Seckill): number => Math.max(0, endsAt - phoneSeconds());
